import { fewAtOnce, isRecord, messageOf, parseJson } from '#packages/contracts'
import { isRecorded, type LiveProgram, perEngine } from '#packages/engine'
import { find } from '#packages/os'
import type { SiteProxyOptions } from '#packages/sandbox'
import { findTool } from '#packages/store'
import { downloads } from '../state/downloads.ts'
import type { PageInfo } from '../types/info.ts'
import type { DownloaderTool, RunEnd, RunHandle } from '../types/program.ts'
import { ToolFailed, ToolMissing } from './errors.ts'
import { getProgram } from './get-program.ts'
import { lastError } from './last-error.ts'
import { inOwnNetwork } from './own-network.ts'
import { runtimeArgs } from './runtime-args.ts'
import { openWay, type WayOut, wayOut } from './way-out.ts'

/** It writes its progress anew over the same line. */
const LINE_END = /\r\n|\n|\r/

/** What is left of a killed download after so long is killed for good. */
const PATIENCE_MS = 3_000

/**
 * What a site may send while a link is read. The downloader holds a page in memory, and some send
 * without end, or a letter a second.
 */
const MOST_READ = 100_000_000
const LONGEST_READ_MS = 5 * 60_000

/** Each is a program of some 50 MB, and hundreds may be asked for at once. */
const READS_AT_ONCE = 8
const DOWNLOADS_AT_ONCE = 16

/** It stopped by one of its own rules, as at the first video that its archive has. */
const OWN_STOP = 101

/** The one downloader of the engine in hand. Tests put their own program in its place by `YTDLP`. */
export const tool = perEngine(() => realTool())

/** yt-dlp, found or fetched once for all who ask. `dial` reaches sites in a test’s way. */
export function realTool({ dial }: Pick<SiteProxyOptions, 'dial'> = {}): DownloaderTool {
  const { e, closed } = downloads()
  const replays = e.flow === 'replay'
  const throughProxy = wayOut(dial)
  const going = new Set<LiveProgram>()
  const readInTurn = fewAtOnce(READS_AT_ONCE)
  const downloadInTurn = fewAtOnce(DOWNLOADS_AT_ONCE)
  closed.addEventListener('abort', () => {
    for (const program of going) program.stop()
  })

  const downloader = (tell?: (line: string) => void) =>
    replays ? Promise.resolve('yt-dlp') : getProgram('yt-dlp', tell)

  /** Where it is already; undefined where it would have to be fetched. */
  function ffmpegHere() {
    if (replays) return findTool('ffmpeg', e.store.paths.cache) ?? 'ffmpeg'
    // The packaged app passes over the PATH, but for some systems there is no download.
    return findTool('ffmpeg', e.store.paths.cache) ?? find('ffmpeg') ?? undefined
  }

  async function ffmpeg(tell: (line: string) => void) {
    const here = ffmpegHere()
    if (here) return here
    const path = await getProgram('ffmpeg', tell)
    // It does without this one.
    await getProgram('ffprobe', tell).catch(() => {})
    return path
  }

  async function commandOf(
    path: string,
    link: string,
    args: string[],
    { way, ffmpegPath = ffmpegHere() }: { way?: WayOut; ffmpegPath?: string },
  ) {
    // A replay asks in the same words, whatever either computer has.
    const location = ffmpegPath ?? (isRecorded(e.flow) ? 'ffmpeg' : undefined)
    const all = [
      '--no-color',
      '--ignore-config',
      ...(location ? ['--ffmpeg-location', location] : []),
      ...(await runtimeArgs(path)),
      ...args,
      // Somebody else’s text may begin with a dash.
      '--',
      link,
    ]
    return { path, args: all, env: way?.env }
  }

  function start({ path, args, env }: Awaited<ReturnType<typeof commandOf>>) {
    const program = e.programs.spawn(path, args, { plain: true, group: true, lines: LINE_END, env })
    going.add(program)
    void program.done.then(() => going.delete(program))
    return program
  }

  const goesOut = async (link: string) => !replays && !(await inOwnNetwork(link))

  /** What it printed; throws for other ends than these. */
  async function read(link: string, args: string[], ends: number[]) {
    const path = await downloader()
    const { code, out, err, excess } = await readInTurn(() => readWithin(path, link, args))
    if (ends.includes(code) && !excess) return { out, err }
    throw new ToolFailed(excess ?? lastError(err) ?? `exit ${code}`, err)
  }

  /** Ends it when the site sends too much, or for too long. */
  async function readWithin(path: string, link: string, args: string[]) {
    let program: LiveProgram | undefined
    let excess: string | undefined
    let bytes = 0
    const stop = (why: string) => {
      excess ??= why
      if (program) endProgram(program)
    }
    const reached = (_: string, more: number) => {
      bytes += more
      if (bytes > MOST_READ && !excess) stop('the site sent too much')
    }
    const way = (await goesOut(link)) ? await openWay({ dial, reached }) : undefined
    const timer = setTimeout(() => stop('the site took too long'), LONGEST_READ_MS)
    try {
      program = start(await commandOf(path, link, args, { way }))
      return { ...(await program.done), excess }
    } finally {
      clearTimeout(timer)
      await way?.close()
    }
  }

  return {
    async json(link, args) {
      const { out, err } = await read(link, ['-J', ...args], [0])
      const info = pageIn(out)
      if (info) return info
      throw new ToolFailed(lastError(err) ?? 'it told nothing of the page', err)
    },

    async list(link, args) {
      const { out } = await read(link, ['-j', ...args], [0, OWN_STOP])
      return out.split('\n').flatMap((line) => pageIn(line) ?? [])
    },

    run(link, args) {
      const hearers: Parameters<RunHandle['lines']>[0][] = []
      const getting: Parameters<RunHandle['getting']>[0][] = []
      const tell = (line: string) => {
        for (const hearer of getting) hearer(line)
      }
      let program: LiveProgram | undefined
      let killed = false
      /** A download that waits for others is stopped at once. */
      const early = Promise.withResolvers<RunEnd>()

      async function toEnd(): Promise<RunEnd> {
        if (killed || closed.aborted) return NEVER_BEGUN
        const path = await downloader(tell)
        const ffmpegPath = needsFfmpeg(args) ? await ffmpeg(tell) : undefined
        const way = (await goesOut(link)) ? await throughProxy() : undefined
        const command = await commandOf(path, link, args, { way, ffmpegPath })
        if (killed || closed.aborted) return NEVER_BEGUN
        program = start(command)
        program.onLine((line, fromError = false) => {
          for (const hearer of hearers) hearer(line, fromError)
        })
        const { code, err } = await program.done
        const lines = err.split(LINE_END).filter((line) => line.trim())
        return { code, err: lines.map((line) => `${line}\n`).join('') }
      }

      const failed = (error: unknown): RunEnd => ({
        code: 127,
        err: messageOf(error),
        ...(error instanceof ToolMissing && { missing: error.line, fix: error.fix }),
      })
      return {
        lines: (hearer) => void hearers.push(hearer),
        getting: (hearer) => void getting.push(hearer),
        done: Promise.race([downloadInTurn(toEnd), early.promise])
          .catch(failed)
          .then((end) => (killed ? { ...end, killed } : end)),
        kill() {
          killed = true
          if (program) endProgram(program)
          else early.resolve(NEVER_BEGUN)
        },
      }
    },
  }
}

const NEVER_BEGUN: RunEnd = { code: 130, err: '' }

function endProgram(program: LiveProgram) {
  program.stop()
  setTimeout(() => program.stop('SIGKILL'), PATIENCE_MS).unref()
}

function pageIn(text: string): PageInfo | undefined {
  const value = parseJson(text)
  return isRecord(value) ? value : undefined
}

/** To join video and sound, to change what holds them, to take out the sound, for subtitles. */
const FFMPEG_WORK =
  /^(-x|--(extract-audio|merge-output-format|remux-video|recode-video|convert-sub(title)?s))$/

function needsFfmpeg(args: string[]) {
  return args.some((arg) => FFMPEG_WORK.test(arg))
}
