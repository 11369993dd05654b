import { messageOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import type { HelperId } from '#packages/helpers'
import { platformWords } from '#packages/os'
import { changed, code } from '../bound.ts'
import { DRIVEN, helperName } from './models.ts'
import { type DetectedHelper, lastLook } from './seen.ts'

/** How long a look at the helpers holds. */
const KEPT_MS = 60_000
/** Where the states outlast a restart, so that the first screen after it has something to show. */
const KEPT_STATES = 'helpers'

interface Looking {
  underWay?: Promise<DetectedHelper[]>
  /** Where each helper was last told to be, so that the log tells changes alone. */
  marks: Map<HelperId, string>
  closed: boolean
}

const looking = perEngine((e): Looking => {
  const state: Looking = { marks: new Map(), closed: false }
  e.onClose(() => {
    state.closed = true
  })
  return state
})

/** Joins the look that is under way. */
export function detectAll(): Promise<DetectedHelper[]> {
  const state = looking()
  state.underWay ??= lookAtAll(state).finally(() => {
    state.underWay = undefined
  })
  return state.underWay
}

/** With `fresh` it waits for a new look; else it may answer what was known before. */
export async function detected({ fresh = false } = {}): Promise<DetectedHelper[]> {
  const { e, state } = code()
  const { look } = lastLook()
  if (!fresh && look && e.store.now() - look.at < KEPT_MS) return look.list
  if (fresh) for (const id of DRIVEN) e.helpers.forget(id)
  const next = detectAll()
  if (fresh) return next
  const list = look?.list ?? state.get<DetectedHelper[] | null>(KEPT_STATES, null)
  if (!list) return next
  next.catch((error) => e.log('code: looking for the helpers failed', messageOf(error)))
  return list
}

/** Looks afresh, for Code and for whoever chooses who works. */
export async function lookAgain(): Promise<void> {
  await Promise.all([detected({ fresh: true }), code().e.models.who.refresh(true)])
}

export function forgetHelpers(): void {
  lastLook().look = undefined
  looking().marks.clear()
  code().state.del(KEPT_STATES)
}

async function lookAtAll(looking: Looking): Promise<DetectedHelper[]> {
  const list = await Promise.all(DRIVEN.map(lookAt))
  // The engine’s end ended the programs that were asked, so they only seem to be gone.
  if (looking.closed) return list
  for (const helper of list) tellChange(helper, looking.marks)
  lastLook().look = { at: code().e.store.now(), list }
  keepStates(list)
  changed()
  return list
}

/** A full disk must not keep the helpers from work. */
function keepStates(list: DetectedHelper[]) {
  const { e, state } = code()
  try {
    state.set(
      KEPT_STATES,
      list.map(({ id, state }) => ({ id, state })),
    )
  } catch (error) {
    e.log('code: keeping the helpers’ states failed', messageOf(error))
  }
}

async function lookAt(id: HelperId): Promise<DetectedHelper> {
  const { helpers } = code().e
  const { state, ...found } = await helpers.detect(id)
  if (state !== 'ready' && state !== 'signed_out') return { id, state: 'not_installed' }
  const abilities = found.bin
    ? await helpers.takes(id, found.bin).catch(() => undefined)
    : undefined
  if (!abilities?.known) return { id, state, ...found }
  const { effort, modes, dirs, images, efforts, models, all } = abilities
  const takes = { effort, modes, dirs, images }
  return { id, state, ...found, takes, read: { efforts, models, all } }
}

function tellChange(helper: DetectedHelper, marks: Map<HelperId, string>) {
  const { id, state, bin = 'an unknown place', version, read } = helper
  const mark = state === 'not_installed' ? 'missing' : `${state} ${bin}`
  const last = marks.get(id)
  marks.set(id, mark)
  if (mark === last || (last === undefined && mark === 'missing')) return
  const name = helperName(id)
  if (mark === 'missing') {
    return code().e.log(`code: ${name} isn’t on this ${platformWords().computer} any more`)
  }
  const signed = state === 'ready' ? 'signed in' : 'signed out'
  const models = read?.models.length ? `, ${read.models.length} models` : ''
  code().e.log(`code: ${name} found at ${bin}${version ? ` (${version})` : ''}, ${signed}${models}`)
}
