import { notBuilt } from '../not-built.ts'
import type { Flow, FlowSeams } from '../types/index.ts'

/**
 * Turns on the flow that the environment names; undefined when it names none. A start that fails
 * leaves every seam as it was, and no keys file.
 */
export async function flowFromEnv(
  seams: FlowSeams,
  env: NodeJS.ProcessEnv = process.env,
): Promise<Flow | undefined> {
  return notBuilt('flowFromEnv', seams, env)
}
