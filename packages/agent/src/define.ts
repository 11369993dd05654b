import type { FunctionDef } from '#packages/contracts'
import type { Registry } from '#packages/functions'
import type { AgentDef, NewAgent, RunnerKind, Tool, ToolSchema } from './types.ts'

/*
 * An agent and its tools are checked once, when an app declares them. The errors are for whoever
 * writes the app, so they are plain ones.
 */

export const RUNNER_KINDS: readonly RunnerKind[] = ['builtin', 'helper']

/** The functions that every agent may call, whatever its `allow` says. */
export const ALWAYS: readonly string[] = ['web.read', 'web.search', 'jobs.read', 'jobs.send_stop']

/** Frozen. A definition that is defined again passes. */
export function defineAgent<State>(agent: NewAgent<State>): AgentDef<State> {
  const { name, runners, tools = [] } = agent
  if (!/^[a-z][a-z0-9_-]*$/.test(name)) throw new Error(`an agent's name is lower case: ${name}`)
  if (runners.length === 0) throw new Error(`${name}: an agent names at least one runner`)
  for (const runner of runners) {
    if (!RUNNER_KINDS.includes(runner)) throw new Error(`${name}: no runner called ${runner}`)
  }
  const names = new Set<string>()
  for (const tool of tools) {
    if (names.has(tool.name)) throw new Error(`${name}: two tools called ${tool.name}`)
    names.add(tool.name)
  }
  return Object.freeze({ ...agent, kind: 'agent' as const })
}

export function defineTool<State>(tool: Tool<State>): Tool<State> {
  if (!/^[a-z][a-z0-9_]*$/.test(tool.name)) {
    throw new Error(`a tool's name is snake case: ${tool.name}`)
  }
  return tool
}

/** Patterns are a function’s name, an owner’s functions ("design.*") or all ("*"). */
export function allows(allow: readonly string[], name: string): boolean {
  return allow.some(
    (entry) =>
      entry === '*' ||
      entry === name ||
      (entry.endsWith('.*') && name.startsWith(entry.slice(0, -1))),
  )
}

/**
 * A run of this agent gets the command tools: it could as well be on a coding helper, which
 * brings its own.
 */
export function hasParity(agent: AgentDef, runner: RunnerKind): boolean {
  return runner === 'builtin' && agent.runners.includes('helper') && agent.hands !== 'own'
}

/** The functions that are tools of their own, in the agent’s order. */
export function namedFns(
  agent: AgentDef,
  registry: Pick<Registry, 'get'>,
  allowed: (name: string) => boolean,
): FunctionDef[] {
  return (agent.named ?? []).filter(allowed).flatMap((name) => {
    const fn = registry.get(name)
    return fn && fn.tier !== 'tool' ? [fn] : []
  })
}

export function schemaOf(tool: Tool): ToolSchema {
  return { name: tool.name, description: tool.says, parameters: tool.schema }
}

/** As a model is offered them: services refuse repeated names, and a call reaches the first. */
export function firstOfEach(tools: readonly Tool[]): Tool[] {
  const names = new Set<string>()
  return tools.filter(({ name }) => !names.has(name) && names.add(name))
}
