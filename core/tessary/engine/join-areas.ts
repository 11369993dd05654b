/*
 * Joins the separate areas into the one object through which they reach each other. It starts from
 * answers that do nothing, adds the calls that go to all areas, and lastly puts each area's own
 * answers over the defaults, bound to this engine's state.
 */
import { background } from './background.ts'
import { type Answers, type Area, type On, VIEW_FIELDS, type ViewFields } from './types/areas.ts'
import type { FeatureState } from './types/feature-state.ts'

/** What nobody answers yet does nothing. */
const NOTHING: Answers = {
  down() {},
  pairNews() {},
  friendFrame() {},
  addedBy() {},
  messageIn() {},
  receiptIn() {},
  groupFrame() {},
  backupIn() {},
  droppedFrame() {},
  answersOff() {},
  resend() {},
  backupOwed() {},
  carryOn() {},
  tell() {},
  friendsUp() {},
  chatsUp() {},
  groupsUp() {},
  hasKnock: () => false,
  intoGroup: () => undefined,
  askInto() {},
  groupsHeard() {},
  clashOfDevice: () => undefined,
  revouch() {},
  groupIn: () => undefined,
  dropChat() {},
  letGoCopies() {},
  checkRemoved: () => false,
  backupKey: () => false,
}

/** What the areas answer each other, for one engine. Two that answer the same are a mistake. */
export function joinAreas(n: FeatureState, areas: readonly Area[]): On {
  /** News that each area takes for itself: one that can’t keeps it from no other. */
  const each = (what: string, take: (area: Area) => unknown) => {
    // Nobody waits for these tasks: the call returns while areas may still be at work.
    for (const area of areas) void background(n, what, () => take(area))
  }
  const on: On = {
    ...NOTHING,
    needsLink: () => areas.some((area) => area.needsLink?.(n)),
    cameOn: (device) => each('what a device is owed', (area) => area.cameOn?.(n, device)),
    listMoved: (before, after) =>
      each('what follows from a new list', (area) => area.listMoved?.(n, before, after)),
    signedIn: (computer) =>
      each('what a new computer is owed', (area) => area.signedIn?.(n, computer)),
    endingFor: () => areas.flatMap((area) => area.endingFor?.(n) ?? []),
    // One area after another, in order; unlike in forget, a failure here stops the rest.
    async partFrom() {
      for (const area of areas) await area.partFrom?.(n)
    },
    view() {
      // When two areas give the same field, the later one wins. Only names in VIEW_FIELDS get
      // through, in that order, and undefined ones are dropped.
      const fields: ViewFields = Object.assign({}, ...areas.map((area) => area.view?.(n)))
      return Object.fromEntries(
        VIEW_FIELDS.filter((name) => fields[name] !== undefined).map((name) => [
          name,
          fields[name],
        ]),
      )
    },
    async forget() {
      const failures: unknown[] = []
      // Goes from the last area to the first, on a copy, because reverse would turn the caller's
      // array round in place.
      for (const area of [...areas].reverse()) {
        try {
          await area.forget?.(n)
        } catch (error) {
          failures.push(error)
        }
      }
      // Thrown only after each area had its turn; further failures are not reported from here.
      if (failures.length > 0) throw failures[0]
    },
  }
  const answered = new Set<string>()
  for (const { answers = {} } of areas) {
    for (const [name, answer] of Object.entries(answers)) {
      if (answered.has(name)) throw new Error(`two areas of the Tessary answer “${name}”`)
      answered.add(name)
      // With n bound as the first argument, an area's revouch(n) is called as on.revouch().
      Object.assign(on, { [name]: (answer as (...given: unknown[]) => unknown).bind(undefined, n) })
    }
  }
  return on
}
