import type { HostRequests } from '#packages/engine'
import { notBuilt } from '../not-built.ts'
import type { Shell } from '../shell.ts'

/** Loads a page in a hidden window, and answers its HTML and a picture of it. */
export async function renderPage(
  shell: Shell,
  body: Record<string, unknown>,
): Promise<HostRequests['web.render']['value']> {
  return notBuilt('renderPage', shell, body)
}
