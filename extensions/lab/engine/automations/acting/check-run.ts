import type { AutomationRun } from '#packages/programs'
import { notBuilt } from '../../not-built.ts'

/** Tries the program as it is written on the newest thing that it listens to, doing nothing. */
export async function checkRun(
  id: string,
  { parent }: { parent?: string } = {},
): Promise<{ run: AutomationRun; line: string }> {
  return notBuilt('checking an automation', id, parent)
}

/** "Checked once · 2 steps held back · $0.00" */
export function checkFoot(run: AutomationRun): string {
  return notBuilt('a check in words', run)
}
