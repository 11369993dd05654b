import { isRecord, present, profileLink } from '#packages/contracts'
import { makePairSecret } from '#packages/contracts/tessary-crypto.ts'
import { originOf } from '../../device/settings.ts'
import { changed, log } from '../../device/told.ts'
import { reconcile } from '../../link/reconcile.ts'
import { ownFile } from '../../own-file.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { meAs, needsHandle } from '../root-for.ts'

/** The one link in this person’s profile, by which anybody may knock. */
interface Profile {
  token: string
  made: number
  /** It was copied or shared. */
  given?: true
}

/** The link as the window shows it; made when it is first shown. */
export function profileView(n: FeatureState) {
  const me = meAs(n)
  if (!me) return null
  const { token, made, given = false } = profileOf(n) ?? firstProfile(n)
  return { link: profileLink(originOf(n), me.handle, token, me.root), made, given }
}

/** The old link knocks no more. */
export function newProfileLink(n: FeatureState) {
  if (!meAs(n)) throw needsHandle()
  writeNewProfile(n)
  log(n, 'the link in this profile is new: the old one knocks no more')
  reconcile(n)
  changed(n)
}

export function gaveProfile(n: FeatureState) {
  const profile = profileOf(n)
  if (!profile || profile.given) return
  profileFile(n).write({ ...profile, given: true })
  reconcile(n)
  changed(n)
}

export function profileOf(n: FeatureState): Profile | undefined {
  return profileFile(n).read()
}

/** Takes the link of a backup where there is none. */
export function landProfile(n: FeatureState, value: unknown) {
  const profile = profileIn(value)
  if (profile && !profileOf(n)) profileFile(n).write(profile)
}

function firstProfile(n: FeatureState): Profile {
  const profile = writeNewProfile(n)
  log(n, 'the link in this profile was made')
  return profile
}

function writeNewProfile(n: FeatureState): Profile {
  const profile = { token: makePairSecret(), made: n.sw.now() }
  profileFile(n).write(profile)
  return profile
}

function profileFile(n: FeatureState) {
  return ownFile<Profile>(n, 'profile.json', profileIn)
}

function profileIn(json: unknown): Profile | undefined {
  if (!isRecord(json) || typeof json.token !== 'string') return undefined
  const { token, made, given } = json
  const when = typeof made === 'number' ? made : 0
  return { token, made: when, ...present({ given: given === true ? (true as const) : undefined }) }
}
