import type { Handback } from '#packages/contracts'
import type { FileDiff } from '#packages/diffs'
import { helperName } from '../../assistants/models.ts'
import { sessionThing } from '../../things.ts'
import type { CodeSession, StepEndEntry, ThreadEntry } from '../../types.ts'

/** What a turn leaves for whoever asked for it. */
export function handbackOf(
  session: CodeSession,
  entries: readonly ThreadEntry[],
  said: string,
): Handback {
  const { id, kind, title, open } = sessionThing(session)
  const handback: Handback = {
    said,
    things: [{ id, kind, title }],
    opens: [{ thing: id, link: open }],
    changed: changedLines(entries),
    cost: null,
  }
  if (session.state === 'failed') {
    const name = helperName(session.helper)
    handback.needs = `Look at it in Code: ${name} stopped before it finished.`
  }
  return handback
}

/** One line for each file, in the order in which they were first changed. */
function changedLines(entries: readonly ThreadEntry[]): string[] {
  const files = new Map<string, Pick<FileDiff, 'kind' | 'added' | 'removed'>>()
  const diffs = entries.filter(isStepEnd).flatMap(({ call }) => call.args.diff ?? [])
  for (const { path, kind, added, removed } of diffs) {
    const before = files.get(path)
    files.set(path, {
      kind: before?.kind === 'new' ? 'new' : kind,
      added: added + (before?.added ?? 0),
      removed: removed + (before?.removed ?? 0),
    })
  }
  return [...files].map(
    ([path, { kind, added, removed }]) => `${path}: ${kind}, +${added} −${removed}`,
  )
}

function isStepEnd(entry: ThreadEntry): entry is StepEndEntry {
  return entry.kind === 'result'
}
