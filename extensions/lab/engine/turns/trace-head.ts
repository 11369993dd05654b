import { type AgentDef, toolsAtStart } from '#packages/agent'
import { present } from '#packages/contracts'
import type { Worker } from '#packages/models'
import { lab } from '../state/lab.ts'
import type { TraceHead } from '../types/trace.ts'

interface Beginning {
  worker: Worker
  folders: string[]
  /** Who thinks, in words. */
  who: string
  files?: string[]
}

/** What a turn’s trace tells first: who thinks, and what the agent is given. */
export function traceHead<State>(
  agent: AgentDef<State>,
  state: State,
  { worker, folders, who, files }: Beginning,
): TraceHead {
  const { kind, name, model, logo, effort, provider } = worker
  const runner = kind === 'helper' ? 'helper' : 'builtin'
  const [own, through] = name.split(' through ')
  const { registry } = lab().e
  return present({
    runner,
    words: who,
    model: present({
      name: runner === 'builtin' ? name : through ? (own ?? name) : model,
      logo,
      effort,
      provider,
    }),
    system: agent.directives(state),
    tools: toolsAtStart(agent, runner, { folders, registry }).map((tool) => tool.name),
    files,
  })
}
