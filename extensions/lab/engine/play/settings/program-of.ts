import { notBuilt } from '../../not-built.ts'
import type { PlaygroundSettings } from '../../types/catalogue.ts'
import type { ToolProgram } from '../../types/play.ts'

/** What a tool’s card runs. Throws 409 when it isn’t on this computer, or not ready. */
export async function programOf(
  tool: string,
  settings: PlaygroundSettings,
  env: Record<string, string>,
): Promise<ToolProgram> {
  return notBuilt('a tool’s program', tool, settings, env)
}
