import { removeFile } from '../own-file.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { tidyFaces } from './faces.ts'
import { closeNewcomers } from './former.ts'
import { pendingOf } from './invites/pending.ts'
import { knocksAgain } from './knocks/knock-on.ts'
import { forgetMembers } from './members/records.ts'
import { forgetOpenings } from './opening/records.ts'
import { acceptancesAgain } from './opening/send-link.ts'

/** All that is known of other people goes with the handle. */
export function forgetFriends(n: FeatureState) {
  acceptancesAgain.stop(n)
  knocksAgain.stop(n)
  pendingOf(n).clear()
  n.friendsOn.clear()
  forgetOpenings(n)
  closeNewcomers(n)
  forgetMembers(n)
  n.h.state.del('owed')
  for (const file of FILES) removeFile(n, file)
  tidyFaces(n, [])
}

const FILES = [
  'knocks.json',
  'profile.json',
  'answers.json',
  'invites.json',
  'links.json',
  'gone.json',
  'friends.json',
  'faces',
]
