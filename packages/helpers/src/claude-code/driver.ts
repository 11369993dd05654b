import { homedir } from 'node:os'
import { join } from 'node:path'
import { canRun, find, helperEnv, helperPath } from '#packages/os'
import { ownProgram } from '../catalogue/own-install.ts'
import { programOf } from '../catalogue/table.ts'
import { isSessionId } from '../shared/session-id.ts'
import { helperSessions, inText } from '../shared/sessions.ts'
import { noSignIn, signIn } from '../shared/sign-in.ts'
import type {
  CloudAnswer,
  DriverOptions,
  HelperDriver,
  HelperOptions,
  HelperTap,
} from '../types.ts'
import { runCloud } from './cloud.ts'
import { claudeDetection } from './detection.ts'
import { ID, MODELS, NAME } from './models.ts'
import { learnedTakes } from './takes.ts'
import { claudeTurn } from './turn.ts'

/** Folders under the person’s home where its installer puts the program. */
const PLACES = ['.local/bin', '.claude/local']
const STATUS_MS = 15_000
const HELP_MS = 10_000

/** Claude Code’s driver, one for each engine: what it learns of a program lives as long. */
export function claudeCode({ programs, home, env }: DriverOptions): HelperDriver {
  let tap: HelperTap | undefined

  const ownBin = () => ownProgram(ID, { env, home })
  function where() {
    if (tap?.bin !== undefined) return tap.bin || undefined
    const own = ownBin()
    if (canRun(own)) return own
    return (
      find(programOf(ID), { env, after: PLACES.map((place) => join(homedir(), place)) }) ??
      undefined
    )
  }
  function envOf(base: NodeJS.ProcessEnv = env ?? process.env) {
    return { ...helperEnv(base), PATH: helperPath(base.PATH, { env, home }) }
  }
  const read = async (bin: string, args: string[], waitMs: number) =>
    (await programs.read(bin, args, { env: envOf(), waitMs })).out
  const takes = learnedTakes((bin) => read(bin, ['--help'], HELP_MS))

  async function cloud(
    { bin, folder, env, signal }: HelperOptions,
    args: string[],
    words?: string,
  ): Promise<CloudAnswer> {
    const program = tap?.bin ?? bin ?? where()
    if (!program) return { ok: false, text: `${NAME} isn’t on this Mac.` }
    return runCloud(programs, { bin: program, args, words, folder, env: envOf(env), signal })
  }

  return {
    ID,
    NAME,
    MODELS,
    where,
    ownBin,
    async detect(bin = where()) {
      if (!bin) return { state: 'not_installed' }
      return claudeDetection(bin, await read(bin, ['auth', 'status', '--json'], STATUS_MS))
    },
    login({ bin = where(), env, onLine }) {
      if (!bin) return noSignIn(NAME)
      const args = ['auth', 'login']
      return signIn(programs, { name: NAME, bin, args, env: envOf(env), prompts: true, onLine })
    },
    takes: (bin = where()) => takes.takes(bin),
    takesNow: takes.takesNow,
    ...helperSessions({
      ID,
      NAME,
      where,
      tap: () => tap,
      begin: (state, start) => claudeTurn({ programs, envOf, takes }, state, start),
      waiting: (words) => ({ text: inText(words) }),
    }),
    cloudStart: ({ words, ...options }) => cloud(options, [`--cloud=${words}`]),
    async cloudSend({ id, words, ...options }) {
      // The id becomes a word on the command line, where it must not read as an option.
      if (!isSessionId(id)) return { ok: false, text: 'That isn’t the id of a cloud session.' }
      return cloud(options, ['-p', '--cloud', id, '--output-format', 'json'], words)
    },
    useTap(given) {
      tap = given
    },
  }
}
