import { blocked } from '#packages/contracts'
import { helperOf } from '#packages/helpers'
import { platformWords } from '#packages/os'
import { detected } from '../assistants/detection.ts'
import { driven, helperName } from '../assistants/models.ts'

/** Throws 403 for a helper that Code can’t start now. */
export async function readyHelper(helper: string): Promise<void> {
  if (!driven(helper)) {
    const other = helperOf(helper)?.name ?? helper
    throw blocked(
      `Code starts sessions with Claude Code or Codex, not ${other}.`,
      'Pick Claude Code or Codex in Settings › Models.',
    )
  }
  // What was last seen may be old: it is looked at anew before anyone is turned away.
  if ((await stateOf(helper)) === 'ready') return
  const state = await stateOf(helper, { fresh: true })
  const name = helperName(helper)
  if (state === 'signed_out') {
    throw blocked(`${name} is signed out.`, `Sign in to ${name}, then start again.`)
  }
  if (state !== 'ready') {
    throw blocked(
      `${name} isn’t on this ${platformWords().computer}.`,
      `Get ${name} and sign in, then start again.`,
    )
  }
}

async function stateOf(helper: string, options?: { fresh: boolean }) {
  return (await detected(options)).find(({ id }) => id === helper)?.state
}
