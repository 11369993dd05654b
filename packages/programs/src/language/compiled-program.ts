import { present } from '#packages/contracts'
import type { CompileResult, ProgramTrigger, Trigger } from '#packages/workflow'
import type { CompiledProgram } from '../types.ts'

/** A compile as apps get it and as revisions keep it: no graph, and the trigger in plain fields. */
export function compiledProgram(result: CompileResult): CompiledProgram {
  if (!result.ok) return { ok: false, problems: result.problems }
  const { summary, trigger, uses, outs, owner, graph } = result
  const optional = graph.params.filter(({ fallback }) => fallback !== null)
  const hasOuts = owner === 'inbox' || Object.values(outs).some((list) => list.length > 0)
  return {
    ok: true,
    summary,
    trigger: triggerOf(trigger),
    uses: { scripts: uses.scripts, params: uses.params },
    ...(optional.length > 0 && { optional: optional.map(({ name }) => name) }),
    ...(hasOuts && { outs }),
  }
}

function triggerOf(trigger: Trigger | null): ProgramTrigger | null {
  const { source, sources, every, webhook, inbox, event } = trigger ?? {}
  const plain = present<ProgramTrigger>({
    source: sources?.map(({ id }) => id) ?? source?.id,
    every: every?.text,
    webhook: webhook ? true : undefined,
    inbox: inbox && { ...(inbox.from && { from: inbox.from }), since: inbox.since },
    event: event && { origin: event.origin, kind: event.kind, filters: event.filters },
  })
  return Object.keys(plain).length > 0 ? plain : null
}
