import { CHANGES, changeDiffs, changesOf, type FileDiff, snapshot } from '#packages/diffs'
import { type HelperStep, inside } from '#packages/helpers'
import { code } from '../../bound.ts'
import { codexPatch } from '../../past/codex-patch.ts'
import type { LiveStep, LiveTurn } from '../live.ts'

type Change = NonNullable<LiveStep['change']>

/** What the diff of a tool that changes files needs to know before it runs. */
export function changeBy(
  tool: string | undefined,
  input: unknown,
  folder: string,
): Change | undefined {
  if (!tool || !CHANGES.has(tool)) return undefined
  return { tool, input, was: snapshot(tool, input, folder) }
}

/** What it changed, as far as the helper, the tool’s input and the files tell. */
export function changesNow(
  change: Change,
  { before, changes }: Pick<HelperStep, 'before' | 'changes'>,
  folder: string,
): FileDiff[] {
  const own = changeDiffs(changes)
  if (own.length > 0) return own.map((diff) => ({ ...diff, path: inside(diff.path, folder) }))
  return changesOf({ ...change, folder, before, shown: (path) => inside(path, folder) })
}

/**
 * The same from Codex’s own session file, which keeps the patch where its events don’t. Undefined
 * when there is none to look for.
 */
export function patchedChanges(
  { change }: LiveStep,
  { session, env, folder }: LiveTurn,
): Promise<FileDiff[]> | undefined {
  if (change?.tool !== 'apply_patch' || session?.helper !== 'codex') return undefined
  if (!session.id || !env) return undefined
  return lookUp(change, session.id, env, folder)
}

async function lookUp(change: Change, id: string, env: NodeJS.ProcessEnv, folder: string) {
  try {
    const input = await codexPatch(id, Object.keys(change.was), folder, env)
    return input ? changesNow({ ...change, input: { input } }, {}, folder) : []
  } catch (error) {
    code().e.log(`code: the patch of Codex’s session ${id} can’t be read`, error)
    return []
  }
}
