import { badInput, TessaryError } from '#packages/contracts'
import { isPlot } from '../../ui/water/flat.ts'
import { isFree } from '../../ui/water/plots.ts'
import { changed, log } from '../device/told.ts'
import { invitesOf } from '../friends/invites/records.ts'
import { friendOf, friendsOf, putFriend, writeFriends } from '../friends/records.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { onWater, plotsTaken, waitingOf } from './islands.ts'

/** Moves a friend’s island by hand. */
export function moveFriend(n: FeatureState, handle: string, plot: unknown): void {
  const friend = friendOf(n, handle)
  if (!onWater(friend)) throw refusedMove('Their island isn’t on your water.')
  if (!isPlot(plot)) throw badInput('That isn’t a place on your water.')
  if (plot === friend.plot) return

  const friends = friendsOf(n)
  const takenPlots = [...plotsTaken(friends, handle), ...waitingOf(friends, invitesOf(n)).values()]
  if (!isFree(plot, takenPlots)) {
    throw refusedMove('Another island stands there, or an invite waits on it.')
  }
  putFriend(n, { ...friend, plot })
  log(n, 'a friend’s island was moved on your water')
  changed(n)
}

/** Gives several friends their new plots, by handle. The caller tells the window. */
export function movePlots(n: FeatureState, moves: ReadonlyMap<string, number>): void {
  const friends = friendsOf(n)
  const after = friends.map((friend) => {
    const plot = onWater(friend) ? moves.get(friend.handle) : undefined
    return plot === undefined || plot === friend.plot ? friend : { ...friend, plot }
  })
  if (after.every((friend, place) => friend === friends[place])) return
  writeFriends(n, after)
  log(n, 'a group’s people were brought together on your water')
}

function refusedMove(line: string) {
  return new TessaryError(line, { status: 403 })
}
