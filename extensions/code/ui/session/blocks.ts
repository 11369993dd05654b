import type {
  AskItem,
  MeItem,
  NoteItem,
  SaidItem,
  SessionRead,
  StepItem,
  SubAgent,
} from '../../engine/types.ts'

/** What stands by itself in a session’s thread. */
export type Block = { key: string } & (
  | MeItem
  | SaidItem
  | AskItem
  | NoteItem
  | { kind: 'steps'; steps: StepItem[] }
  | AgentBlock
)

/** A helper of the helper’s own, where it was started. */
export interface AgentBlock {
  kind: 'agent'
  agent: SubAgent
  /** What it did and said, in order. */
  parts: (StepItem | { kind: 'said'; text: string })[]
  /** Those that it started itself. */
  under: AgentBlock[]
}

/** A thread in reading order: steps that follow each other are one block, those of a sub-agent are its own. */
export function blocksOf({ items, agents = [] }: Pick<SessionRead, 'items' | 'agents'>): Block[] {
  const steps = new Map(items.flatMap((item) => (item.kind === 'step' ? [[item.id, item]] : [])))
  const ofAgents = new Set(agents.flatMap((agent) => agent.steps))
  const waiting = agents
    .filter(({ parent }) => !agents.some(({ id }) => id === parent))
    .toSorted((a, b) => a.started - b.started)
  const blocks: Block[] = []

  function addAgents(until: number) {
    while (waiting[0] && waiting[0].started <= until) {
      const agent = waiting.shift() as SubAgent
      blocks.push({ key: agent.id, ...agentBlock(agent, agents, steps) })
    }
  }
  for (const [at, item] of items.entries()) {
    addAgents(item.kind === 'ask' ? item.ask.at : item.at)
    if (item.kind !== 'step') blocks.push({ key: `${at}`, ...item })
    else if (!ofAgents.has(item.id)) {
      const last = blocks.at(-1)
      if (last?.kind === 'steps') last.steps.push(item)
      else blocks.push({ key: item.id, kind: 'steps', steps: [item] })
    }
  }
  addAgents(Number.POSITIVE_INFINITY)
  return blocks
}

function agentBlock(
  agent: SubAgent,
  agents: readonly SubAgent[],
  steps: ReadonlyMap<string, StepItem>,
): AgentBlock {
  const says = (after: number) =>
    agent.said
      .filter((words) => words.after === after)
      .map(({ text }) => ({ kind: 'said' as const, text }))
  const parts: AgentBlock['parts'] = says(0)
  for (const [at, id] of agent.steps.entries()) {
    const step = steps.get(id)
    if (step) parts.push(step)
    parts.push(...says(at + 1))
  }
  const under = agents.filter(({ parent }) => parent === agent.id)
  return { kind: 'agent', agent, parts, under: under.map((one) => agentBlock(one, agents, steps)) }
}
