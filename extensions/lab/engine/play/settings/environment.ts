import { notBuilt } from '../../not-built.ts'
import type { EnvironmentView } from '../../types/play-settings.ts'

/** The packages of Python or Node, or the Terminal’s PATH. */
export async function readEnvironment(tool: string): Promise<EnvironmentView> {
  return notBuilt('a tool’s packages', tool)
}
