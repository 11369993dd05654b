import { EVERYTHING, learnedOnce } from '../shared/learned.ts'
import { helperSessions } from '../shared/sessions.ts'
import { noSignIn, signIn } from '../shared/sign-in.ts'
import { withPaths } from '../shared/texts.ts'
import type { DriverOptions, HelperDriver, HelperTap } from '../types.ts'
import { codexDetection } from './detection.ts'
import { catalogueOf, modelsOf } from './listed-models.ts'
import { ID, MODELS, NAME } from './models.ts'
import { codexProgram } from './program.ts'
import { codexTurn } from './turn.ts'

const STATUS_MS = 15_000
const HELP_MS = 10_000
const MOST_HELP = 32 * 2 ** 20

/** Codex’s driver, one for each engine: what it learns of a program lives as long. */
export function codex({ programs, home, env }: DriverOptions): HelperDriver {
  let tap: HelperTap | undefined
  /** The program that was read last. */
  let latest: string | undefined

  const { ownBin, envOf, ...program } = codexProgram({ home, env })
  const where = () => (tap?.bin === undefined ? program.where() : tap.bin || undefined)
  const help = async (bin: string, args: string[]) =>
    (await programs.read(bin, args, { env: envOf(bin), waitMs: HELP_MS, most: MOST_HELP })).out

  // Its help names no settings: those of a turn go over its wire.
  const learned = learnedOnce(async (bin) => {
    const [usage, catalogue] = await Promise.all([
      help(bin, ['app-server', '--help']),
      help(bin, ['debug', 'models', '--bundled']),
    ])
    if (!usage.includes('app-server')) return undefined
    latest = bin
    return { ...EVERYTHING, known: true, ...catalogueOf(catalogue) }
  })
  const takesNow = (bin: string) => learned.known(bin) ?? EVERYTHING

  return {
    ID,
    NAME,
    MODELS,
    where,
    ownBin,
    async detect(bin = where()) {
      if (!bin) return { state: 'not_installed' }
      const options = { env: envOf(bin), waitMs: STATUS_MS }
      const { out, err } = await programs.read(bin, ['login', 'status'], options)
      return codexDetection(bin, `${out}\n${err}`)
    },
    login({ bin = where(), env, onLine }) {
      if (!bin) return noSignIn(NAME)
      const args = ['login', '--device-auth']
      const options = { name: NAME, bin, args, env: envOf(bin, env), prompts: false, onLine }
      return signIn(programs, options)
    },
    async takes(bin = where()) {
      if (!bin) return EVERYTHING
      await learned.ask(bin)
      return takesNow(bin)
    },
    modelsNow: (bin = latest) => modelsOf(bin === undefined ? undefined : learned.known(bin)),
    ...helperSessions({
      ID,
      NAME,
      where,
      tap: () => tap,
      begin: (state, start) => codexTurn({ programs, envOf, takesNow }, state, start),
      waiting: ({ text, files, images }) => ({ text: withPaths(text, files), images }),
    }),
    cloudPull: undefined,
    useTap(given) {
      tap = given
    },
  }
}
