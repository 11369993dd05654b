import { lowerFirst, TessaryError } from '#packages/contracts'
import type { ProgramTrigger } from '#packages/programs'
import { clockOf, clockWords } from './clock.ts'
import { comesIn, partsOf, sourcesOf } from './source-kinds.ts'
import { sourceTitle, spaceName } from './source-title.ts'

const WEBHOOK = 'a webhook (not here yet)'

/** Throws a 400 for a trigger that can’t be armed. */
export function checkTrigger(trigger: ProgramTrigger | null): void {
  const { every } = trigger ?? {}
  if (every && !clockOf(every)) {
    throw new TessaryError(`when() says every: '${every}', which isn’t a time it knows.`, {
      fix: "Say '15m', '1h', '1d 08:00' or 'weekdays 08:00'.",
      status: 400,
    })
  }
  const unnamed = sourcesOf(trigger).find(
    (source) => source !== 'files' && !partsOf(source).address,
  )
  if (unnamed === undefined) return
  throw new TessaryError(`when() names the source '${unnamed}' with nothing after the colon.`, {
    fix: "Say which: 'slack.channel:<id>', 'gmail.label:<id>', 'github.repo:<owner/name>'.",
    status: 400,
  })
}

/** "By hand" without one. */
export function triggerWords(space: string, trigger: ProgramTrigger | null): string {
  const { every, webhook } = trigger ?? {}
  const comings = sourcesOf(trigger).map((source) =>
    source === 'files'
      ? `a file is dropped in ${spaceName(space)}`
      : `${comesIn(source)} ${sourceTitle(space, source)}`,
  )
  const clock = every ? clockWords(every) : ''
  const starts =
    comings.length === 0
      ? clock
      : `When ${[...comings, ...(clock ? [lowerFirst(clock)] : [])].join(' or ')}`
  const words = [starts, webhook ? WEBHOOK : ''].filter(Boolean).join(' · ')
  return words.replace(/^a/, 'A') || 'By hand'
}
