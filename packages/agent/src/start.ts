import type { Registry } from '#packages/functions'
import { allows, firstOfEach, hasParity, namedFns, schemaOf } from './define.ts'
import { callTool, fnTool, lookTool, searchTool } from './kit/core.ts'
import { fileTools } from './kit/files.ts'
import { parityTools } from './kit/parity/tools.ts'
import type {
  AgentDef,
  KitEnv,
  LookEnv,
  RunnerKind,
  StartMeasure,
  StartOptions,
  Tool,
} from './types.ts'

const BUDGET = 1000
/** Of an agent that gets the command tools. */
const BUDGET_WITH_PARITY = 2500

/** The tools that an agent starts a turn with, to be looked at without one. */
export function toolsAtStart(
  agent: AgentDef,
  runner: RunnerKind,
  options: StartOptions = {},
): Tool[] {
  const writes = agent.writes.length > 0
  const { folders = writes ? ['/'] : [], lines = 1, registry, space = false } = options
  const ownFns = registry ? namedFns(agent, registry, (name) => allows(agent.allow, name)) : []
  const files = runner === 'builtin' && writes && folders.length > 0 && agent.hands !== 'own'
  return firstOfEach([
    searchTool(NO_TURN),
    ...(agent.allow.length > 0 || lines > 0 ? [callTool(NO_TURN)] : []),
    ...ownFns.map((fn) => fnTool(undefined, fn)),
    ...(files ? fileTools() : []),
    ...(agent.tools ?? []),
    ...(hasParity(agent, runner) && writes ? parityTools({ network: agent.network }) : []),
    ...(space ? [lookTool(ONE_SPACE, undefined, true)] : []),
  ])
}

/** What the system text and the tools take of a model’s window before the first message. */
export function startOf<State>(
  agent: AgentDef<State>,
  runner: RunnerKind,
  state: State = agent.empty,
  registry?: Pick<Registry, 'get'>,
): StartMeasure {
  const all = toolsAtStart(agent, runner, { registry })
  const withParity = hasParity(agent, runner)
  const commands = withParity ? parityTools({}).map(({ name }) => name) : []
  const directives = tokensIn(agent.directives(state))
  const tools = schemaTokens(all)
  return {
    runner,
    directives,
    tools,
    total: directives + tools,
    budget: agent.budget ?? (withParity ? BUDGET_WITH_PARITY : BUDGET),
    parity: withParity ? schemaTokens(all.filter(({ name }) => commands.includes(name))) : 0,
    names: all.map(({ name }) => name),
  }
}

/** For tools that are only looked at. */
const NO_TURN: KitEnv = {
  registry: { get: () => undefined, near: () => undefined },
  dispatch: noTurn,
  runs: { step: noTurn, updateStep: noTurn },
  run: '',
  lines: () => [],
  allowed: () => false,
  background: () => false,
  message: '',
  made: noTurn,
  task: noTurn,
  card: noTurn,
  cost: noTurn,
  counted: noTurn,
}

const ONE_SPACE: LookEnv = {
  runs: NO_TURN.runs,
  run: '',
  spaces: () => [{ space: '', name: 'the space' }],
  look: () => [],
}

function noTurn(): never {
  throw new Error('this tool was made outside a turn')
}

function schemaTokens(tools: readonly Tool[]): number {
  return tokensIn(JSON.stringify(tools.map(schemaOf)))
}

/** Roughly. */
function tokensIn(text: string): number {
  return Math.ceil(text.length / 4)
}
