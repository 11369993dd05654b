import { notBuilt } from '../engine/not-built.ts'

/** Whether the Lab’s agent may call the function; kept ones and connectors’ reads count too. */
export function allowed(name: string): boolean {
  return notBuilt('what the agent may call', name)
}
