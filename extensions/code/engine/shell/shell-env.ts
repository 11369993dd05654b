import { notHereYet } from '../not-here-yet.ts'

/** The environment that the person’s login shell gives, asked once for each engine. */
export async function shellEnv(): Promise<Record<string, string>> {
  return notHereYet('shellEnv')
}

export function forgetShell(): void {
  notHereYet('forgetShell')
}

/** The full path of a program on the environment’s PATH. */
export function onPath(_name: string, _env: NodeJS.ProcessEnv): string | undefined {
  return notHereYet('onPath')
}
