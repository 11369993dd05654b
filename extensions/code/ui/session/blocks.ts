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

/** A helper of the helper’s own. */
export interface AgentBlock {
  kind: 'agent'
  agent: SubAgent
  /** What it did and said, in order; among it the sub-agents that it started itself. */
  parts: (StepItem | { kind: 'said'; text: string } | AgentBlock)[]
}

/** So many changes can be drawn at once. The browser leaves out whole blocks that aren’t in sight. */
const MOST_CHANGES = 10

/**
 * A thread in reading order: steps that follow each other are one block, and those of a sub-agent
 * stand in its own, where it was started.
 */
export function blocksOf(view: Pick<SessionRead, 'items' | 'agents' | 'error'>): Block[] {
  const { agents = [], error } = view
  const last = view.items.at(-1)
  // Why the last turn failed is told under the thread, with all that is known of it.
  const isTold = error && last?.kind === 'note' && last.tone === 'failed'
  const items = isTold ? view.items.slice(0, -1) : view.items

  const blockOf = agentBlocks(view)
  const ofAgents = new Set(agents.flatMap((agent) => agent.steps))
  const waiting = agents
    .filter(({ parent }) => !agents.some(({ id }) => id === parent))
    .toSorted((a, b) => a.started - b.started)
  const blocks: Block[] = []
  /** In the last block. */
  let changes = 0
  const addAgent = (agent: SubAgent) => {
    waiting.splice(waiting.indexOf(agent), 1)
    blocks.push({ key: agent.id, ...blockOf(agent) })
  }

  for (const [at, item] of items.entries()) {
    if (item.kind !== 'step') {
      // One that no step started stands where its time is.
      const time = item.kind === 'ask' ? item.ask.at : item.at
      while (waiting[0] && waiting[0].started < time) addAgent(waiting[0])
      blocks.push({ key: `${at}`, ...item })
      continue
    }
    // The card of its question tells all of it.
    const isAsk = item.tool === 'Question' && items[at + 1]?.kind === 'ask'
    if (isAsk || ofAgents.has(item.id)) continue
    const begun = waiting.find((agent) => starts(item, agent))
    const before = blocks.at(-1)
    if (begun) {
      addAgent(begun)
      continue
    }
    if (before?.kind === 'steps' && changes < MOST_CHANGES) before.steps.push(item)
    else {
      blocks.push({ key: item.id, kind: 'steps', steps: [item] })
      changes = 0
    }
    if (item.diff) changes++
  }
  for (const agent of [...waiting]) addAgent(agent)
  return blocks
}

/** A step’s id is its turn’s number and the helper’s own id, by which it names its sub-agents too. */
function starts({ id }: StepItem, agent: SubAgent) {
  return id.endsWith(`:${agent.id}`)
}

function agentBlocks({ items, agents = [] }: Pick<SessionRead, 'items' | 'agents'>) {
  const steps = new Map(items.flatMap((item) => (item.kind === 'step' ? [[item.id, item]] : [])))

  return function blockOf(agent: SubAgent): AgentBlock {
    const under = agents.filter(({ parent }) => parent === agent.id)
    const says = (after: number) =>
      agent.said
        .filter((words) => words.after === after)
        .map(({ text }) => ({ kind: 'said' as const, text }))
    const parts: AgentBlock['parts'] = says(0)
    for (const [at, id] of agent.steps.entries()) {
      const step = steps.get(id)
      const begun = step && under.findIndex((one) => starts(step, one))
      if (begun !== undefined && begun >= 0) parts.push(...under.splice(begun, 1).map(blockOf))
      else if (step) parts.push(step)
      parts.push(...says(at + 1))
    }
    return { kind: 'agent', agent, parts: [...parts, ...under.map(blockOf)] }
  }
}
