import { userInfo } from 'node:os'
import { perEngine } from '#packages/engine'
import { askLoginShell, findOnPath } from '#packages/os'
import { code } from '../bound.ts'

/*
 * The engine is started by the desktop shell, not from a terminal, so its own environment lacks
 * what the person’s login shell sets up. The helpers, and gh with its sign-in, run in that.
 */

const MARK = '__THE_TESSARY_ENV__'
// The ending mark tells when the answer is whole; it holds no "=", so it is no variable.
const COMMAND = `printf '\\0%s\\0' ${MARK}; command env -0; printf '%s\\0' ${MARK}`

const loginEnv = perEngine((): { env?: Promise<Record<string, string>> } => ({}))

/** The environment that the person’s login shell gives, asked once for each engine. */
export function shellEnv(): Promise<Record<string, string>> {
  const { shell } = code().e.helpers
  if (shell) return Promise.resolve(withoutOurs(shell))
  const state = loginEnv()
  state.env ??= askedEnv()
  return state.env
}

/** The next call asks the shell again. */
export function forgetShell(): void {
  loginEnv().env = undefined
}

/** The full path of a program on the environment’s PATH. */
export function onPath(name: string, env: NodeJS.ProcessEnv): string | undefined {
  return findOnPath(name, { env }) ?? undefined
}

async function askedEnv() {
  const { username, shell } = account()
  const env = await askLoginShell({
    env: { ...process.env, USER: username ?? process.env.USER },
    shell: process.env.SHELL || shell || '/bin/zsh',
    command: COMMAND,
    read: markedEnv,
  })
  const TERM = env?.TERM && env.TERM !== 'dumb' ? env.TERM : 'xterm-256color'
  return withoutOurs({ ...(env ?? process.env), TERM })
}

/** Null while it isn’t whole, and without a PATH. */
function markedEnv(output: Buffer): Record<string, string> | null {
  const [, printed, end] = output.toString().split(`${MARK}\0`)
  if (printed === undefined || end === undefined) return null
  const variables = printed.split('\0').flatMap((variable): [string, string][] => {
    const equals = variable.indexOf('=')
    return equals > 0 ? [[variable.slice(0, equals), variable.slice(equals + 1)]] : []
  })
  const env = Object.fromEntries(variables)
  return env.PATH ? env : null
}

/** Keys stay: gh signs in with its token. The helpers lose theirs in `helperEnv`. */
function withoutOurs(env: NodeJS.ProcessEnv): Record<string, string> {
  const own = Object.entries(env).filter(
    (entry): entry is [string, string] =>
      entry[1] !== undefined && !entry[0].startsWith('TESSARY_'),
  )
  return Object.fromEntries(own)
}

/** Nothing for a user that the system’s records don’t have. */
function account(): { username?: string; shell?: string | null } {
  try {
    return userInfo()
  } catch {
    return {}
  }
}
