import { isRecord, present } from '#packages/contracts'
import { startFailed } from '#packages/os'
import { terminalLines } from '../shared/lines.ts'
import type { OwnPrograms } from '../shared/programs.ts'
import type { HelperDetection, HelperLogin } from '../types.ts'
import { NAME } from './models.ts'
import { textOf } from './tool-words.ts'

/** What `claude auth status --json` prints, also when it exits with 1 since nobody is signed in. */
export function detectionOf(bin: string, output: string): HelperDetection {
  const record = recordIn(output)
  if (record?.loggedIn !== true) return { state: 'signed_out', bin }
  return present({ state: 'ready', bin, how: textOf(record.authMethod) || undefined })
}

/** Signs in as in the person’s terminal: the program shows a page and may wait for its code. */
export function signIn(
  programs: OwnPrograms,
  bin: string,
  options: { env: NodeJS.ProcessEnv; onLine(line: string): void },
): HelperLogin {
  let last = ''
  const hear = (line: string) => {
    last = line
    options.onLine(line)
  }
  const done = Promise.withResolvers<{ ok: boolean; said: string }>()
  const failed = (error: unknown) => done.resolve({ ok: false, said: startFailed(NAME, error) })
  try {
    const child = programs.start(bin, ['auth', 'login'], { env: options.env })
    const outputs = [child.stdout, child.stderr].map((stream) => {
      const lines = terminalLines(hear, { prompts: true })
      stream?.on('data', lines.take)
      return lines
    })
    child.on('error', failed)
    child.on('close', (code) => {
      for (const { end } of outputs) end()
      done.resolve({ ok: code === 0, said: last })
    })
    return {
      answer: (code) => void child.stdin?.write(`${code.trim()}\n`),
      stop: () => void child.kill('SIGTERM'),
      done: done.promise,
    }
  } catch (error) {
    failed(error)
    return { answer() {}, stop() {}, done: done.promise }
  }
}

function recordIn(output: string): Record<string, unknown> | undefined {
  try {
    const record: unknown = JSON.parse(output.slice(output.indexOf('{')))
    return isRecord(record) ? record : undefined
  } catch {
    return undefined
  }
}
