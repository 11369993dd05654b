import type { ChildProcess } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { messageOf, TessaryError } from '#packages/contracts'
import { cleanEnv, folderSize, helperHome, startFailed, toolEnv, toolPath } from '#packages/os'
import { lineSplitter } from '../shared/lines.ts'
import type { CatalogueOptions } from './catalogue.ts'
import { npmRefusal, wordsOfNpm } from './npm-output.ts'
import { ownInstall } from './own-install.ts'
import type { RunningJob } from './setup-jobs.ts'
import type { HelperRow } from './types.ts'

/** The last lines of npm’s that its refusal is read from. */
const MOST_LINES = 2_000
/** Of one line: a package’s script may print anything. */
const MOST_LETTERS = 2_000

/** Has npm put the newest version of a helper into the home. Every failure ends the job in words. */
export function getHelper(
  job: RunningJob,
  row: HelperRow,
  pkg: string,
  options: CatalogueOptions,
): void {
  try {
    const npm = startNpm(row.id, pkg, options)
    job.runs({ stop: () => options.programs.end(npm) })
    job.say(`Asking npm for ${pkg}…`)
    follow(job, npm, row, options).catch((error) => fail(job, messageOf(error)))
  } catch (error) {
    fail(job, whyNotStarted(error))
  }
}

function whyNotStarted(error: unknown): string {
  if (!(error instanceof TessaryError)) return startFailed('npm', error)
  return [error.line, error.fix].filter(Boolean).join(' ')
}

function fail(job: RunningJob, line: string) {
  job.letGo()
  job.end({ ended: 'failed', failed: { line } })
}

function startNpm(
  id: string,
  pkg: string,
  { programs, home, env = process.env }: CatalogueOptions,
): ChildProcess {
  const where = { home, env }
  const npm = toolPath('npm', where)
  const folder = helperHome(id, where)
  mkdirSync(folder, { recursive: true })
  const args = ['install', '--prefix', folder, '--loglevel=http', '--no-fund', '--no-audit']
  return programs.start(npm, [...args, `${pkg}@latest`], {
    cwd: folder,
    // The packages’ own scripts run in it too.
    env: { ...cleanEnv(env), ...toolEnv('npm', where), NO_COLOR: '1' },
    closed: true,
    group: true,
  })
}

async function follow(
  job: RunningJob,
  npm: ChildProcess,
  { id, name }: HelperRow,
  { home, env }: CatalogueOptions,
) {
  const lines: string[] = []
  let summary: string | undefined
  const hear = (printed: string) => {
    const line = printed.trim().slice(0, MOST_LETTERS)
    if (!line) return
    lines.push(line)
    if (lines.length > MOST_LINES) lines.shift()
    const words = wordsOfNpm(line)
    if (!words) return
    if (/^(added|changed|up to date)\b/.test(words)) summary = words
    job.say(words)
  }
  const { code, failed } = await programEnd(npm, hear)
  if (job.letGo()) return job.end({ ended: 'stopped' })

  const own = code === 0 ? ownInstall(id, { home, env }) : undefined
  if (own) {
    const { version } = own
    const bytes = await folderSize(own.home)
    return job.end({ ended: 'got', version, bytes, said: summary ?? `${name} ${version}` })
  }
  if (failed) return fail(job, failed)
  if (code === 0) return fail(job, `npm finished, but ${name}’s program isn’t where npm puts it.`)
  job.end({ ended: 'failed', failed: npmRefusal(lines, code) })
}

/** Reads all that a program prints, and why it couldn’t start. */
function programEnd(program: ChildProcess, onLine: (line: string) => void) {
  const outputs = [program.stdout, program.stderr].map((stream) => {
    const lines = lineSplitter(onLine)
    stream?.on('data', lines.take)
    return lines
  })
  return new Promise<{ code: number | null; failed?: string }>((resolve) => {
    let failed: string | undefined
    program.on('error', (error) => {
      failed ??= startFailed('npm', error)
      if (program.pid === undefined) resolve({ code: null, failed })
    })
    program.on('close', (code) => {
      for (const { end } of outputs) end()
      resolve({ code, failed })
    })
  })
}
