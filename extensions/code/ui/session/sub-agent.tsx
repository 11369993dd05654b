import { Reply } from '#packages/parts/src/chat/index.ts'
import { Fork, took } from '#packages/ui'
import type { SubAgent } from '../../engine/types.ts'
import type { AgentBlock } from './blocks.ts'
import { type StepPlace, StepRow } from './step-row.tsx'

/** A helper of the helper’s own: one line, which opens to what it was asked, did and answered. */
export function SubAgentFork({ block, place }: { block: AgentBlock; place: StepPlace }) {
  const { agent, parts } = block
  const { name, state, asked, result } = agent
  return (
    <Fork title={name} state={state === 'running' ? 'working' : state} facts={factsOfAgent(agent)}>
      <div className="code-steps">
        {asked && <p className="code-asked">{asked}</p>}
        {parts.map((part, at) => {
          if (part.kind === 'step') return <StepRow key={part.id} step={part} place={place} />
          if (part.kind === 'agent') {
            return <SubAgentFork key={part.agent.id} block={part} place={place} />
          }
          // biome-ignore lint/suspicious/noArrayIndexKey: parts are only ever added at the end
          return <Reply key={`said ${at}`}>{part.text}</Reply>
        })}
        {result && <Reply>{result}</Reply>}
      </div>
    </Fork>
  )
}

function factsOfAgent({ kind, model, tokens, ms, started, ended }: SubAgent): string[] {
  const forMs = ms ?? (ended === undefined ? undefined : ended - started)
  return [
    kind ?? [],
    model ?? [],
    tokens ? `${tokens.toLocaleString('en')} tokens` : [],
    forMs === undefined ? [] : took(Math.max(1, Math.round(forMs / 1000))),
  ].flat()
}
