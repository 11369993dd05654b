import { present } from '#packages/contracts'
import type { HelperAgent, HelperEvent } from '#packages/helpers'
import type { CodeSession, SubAgent } from '../types.ts'

/** How much is kept of the task that a sub-agent was given. */
const ASKED = 2_000

/** The session with a sub-agent’s news folded in: the very record when nothing changed. */
export function agentsOn(
  session: CodeSession,
  event: Extract<HelperEvent, { kind: 'agent' | 'context' }>,
  turn: number,
  now: number,
): CodeSession {
  if (event.kind === 'context') {
    const { tokens: context = session.context, window = session.window } = event
    const isSame = context === session.context && window === session.window
    return isSame ? session : present({ ...session, context, window })
  }

  const { agents = [] } = session
  const at = agents.findIndex(({ id }) => id === event.id)
  const agent = agents[at]
  if (event.state === 'started') {
    return agent ? session : { ...session, agents: [...agents, begun(event, now)] }
  }
  return agent ? { ...session, agents: agents.with(at, toldOf(agent, event, turn, now)) } : session
}

function begun(event: HelperAgent, now: number): SubAgent {
  const { id, name = 'A helper of its own', role: kind, parent, asked, model } = event
  return present({
    id,
    name,
    kind,
    state: 'running',
    started: now,
    at: now,
    parent,
    asked: asked?.slice(0, ASKED),
    model,
    steps: [],
    said: [],
  })
}

/** The first end that is told of it holds. */
function toldOf(agent: SubAgent, event: HelperAgent, turn: number, now: number): SubAgent {
  const { state, tokens = agent.tokens, step, said: words, result, ms } = event
  const steps = step === undefined ? agent.steps : [...agent.steps, `${turn}:${step}`]
  const messages = words?.trim()
    ? [...agent.said, { text: words, after: steps.length }]
    : agent.said
  const updated = { ...agent, at: now, tokens, steps, said: messages }
  const hasEnded = agent.state === 'running' && state !== 'working' && state !== 'started'
  return present(hasEnded ? { ...updated, state, ended: now, result, ms } : updated)
}
