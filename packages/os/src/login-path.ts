import { askLoginShell, type LoginShell, loginShell } from './login-shell.ts'
import { PLAIN_PATH } from './tool-env.ts'

/*
 * The PATH that the person’s own terminal has. The login shell is asked once for each shell and
 * home, for the life of the process, whatever comes of it.
 */

const MARK = '__THE_TESSARY_PATH__'

const answers = new Map<string, Promise<string | null>>()

/** The same, or this process’s own PATH where it can’t be had. */
export async function loginPath(): Promise<string> {
  return (await loginShellPath()) ?? process.env.PATH ?? PLAIN_PATH
}

export function loginShellPath(options: LoginShell = {}): Promise<string | null> {
  const { shell, home } = loginShell(options)
  const key = `${shell}\n${home}`
  const command = `printf '%s%s%s' ${MARK} "$PATH" ${MARK}`
  const answer = answers.get(key) ?? askLoginShell({ ...options, command, read: markedPath })
  answers.set(key, answer)
  return answer
}

function markedPath(output: Buffer): string | null {
  const [, path, after] = output.toString().split(MARK)
  return after === undefined ? null : path?.trim() || null
}
