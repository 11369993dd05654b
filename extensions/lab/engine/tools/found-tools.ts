import { notBuilt } from '../state/not-built.ts'
import type { Detection } from '../types/catalogue.ts'

/** The catalogue’s tools on this computer, looked for once a start, or `again`. Never rejects. */
export async function foundTools(again = false): Promise<Detection> {
  return notBuilt('foundTools', again)
}

/** The version’s number in what a program printed; `name` is the tool’s. */
export function versionOf(line: string, name = ''): string {
  return notBuilt('versionOf', line, name)
}

/** The person’s login shell. */
export function shellName(env: NodeJS.ProcessEnv, platform: NodeJS.Platform): string {
  return notBuilt('shellName', env, platform)
}

/** The version of the app’s own Node; empty when it can’t be told. */
export async function appNodeVersion(): Promise<string> {
  return notBuilt('appNodeVersion')
}
