import { existsSync } from 'node:fs'
import { join } from 'node:path'
import {
  badInput,
  type FontsHere,
  type Job,
  keptFiles,
  messageOf,
  OPEN_FONTS,
  type OpenFont,
  type OpenFontState,
} from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { onAThread, platformWords } from '#packages/os'
import { changed, settings } from '../bound.ts'
import { diskFolder } from '../disk-folder.ts'
import { fetchFont, totalOf } from './fetch-font.ts'

const FONTS_KIND = 'settings.fonts'

/** The fonts of the engine in hand. */
export const fontsOf = perEngine(() => fontShelf(OPEN_FONTS))

/** Takes up the queued fetches. */
export function handleFonts(shelf = fontsOf()): void {
  // Beside the tick, since a slow download would hold up every other job.
  settings().e.jobs.handle(FONTS_KIND, (_, job) => shelf.fetch(job), { alongside: true })
}

/**
 * The installed families, and the open fonts of a list. What is here is read from the disk each
 * time; what is being got, and what went wrong, is known as long as the engine lives.
 */
export function fontShelf(fonts: readonly OpenFont[]) {
  const { e } = settings()
  const getting = new Map<string, { got: number; total: number }>()
  const failed = new Map<string, string>()
  let faces: Promise<FontsHere['faces']> | undefined

  function installed() {
    if (e.store.memory) return []
    faces ??= onAThread<FontsHere['faces']>(join(import.meta.dirname, 'faces-thread.ts')).catch(
      (error) => {
        faces = undefined
        e.log(`fonts: the installed ones couldn’t be read: ${messageOf(error)}`)
        return []
      },
    )
    return faces
  }

  function isHere(font: OpenFont) {
    const folder = join(diskFolder('fonts'), font.id)
    return keptFiles(font).every(({ name }) => existsSync(join(folder, name)))
  }

  function stateOf(font: OpenFont): OpenFontState {
    const { id } = font
    const progress = getting.get(id)
    if (progress) return { id, state: 'getting', ...progress }
    if (isHere(font)) return { id, state: 'here' }
    const line = failed.get(id)
    return line === undefined ? { id, state: 'missing' } : { id, state: 'failed', line }
  }

  function begin({ id }: OpenFont, total: number) {
    getting.set(id, { got: 0, total })
    failed.delete(id)
  }

  /** Ends the getting; without a line it is here, or missing as before. */
  function end({ id }: OpenFont, line?: string) {
    getting.delete(id)
    if (line !== undefined) failed.set(id, line)
    changed('themes')
  }

  return {
    async here(): Promise<FontsHere> {
      return { system: platformWords().system, faces: await installed(), open: fonts.map(stateOf) }
    },

    /** Starts getting it, unless it is here or on its way. */
    get(id: string): OpenFontState {
      const font = fonts.find((font) => font.id === id)
      if (!font) throw badInput(`There is no open font ${id} to get.`)
      const state = stateOf(font)
      if (state.state === 'here' || state.state === 'getting') return state
      const { family } = font
      if (keptFiles(font).some(({ blob }) => !blob)) {
        end(font, `${family} couldn’t be got: this Tessary doesn’t know its checksums yet`)
        return stateOf(font)
      }

      begin(font, totalOf(font))
      const run = e.runs.start({
        app: 'settings',
        function: FONTS_KIND,
        origin: 'button',
        what: `Getting ${family}`,
      })
      e.jobs.add({
        id: `engine:fonts:${id}`,
        app: 'settings',
        kind: FONTS_KIND,
        payload: { id },
        run: run.id,
      })
      changed('themes')
      return stateOf(font)
    },

    /** The path of one of its files; undefined until the font is here. */
    file(id: string, name: string): string | undefined {
      const font = fonts.find((font) => font.id === id)
      const isKept = font && keptFiles(font).some((file) => file.name === name)
      return isKept && isHere(font) ? join(diskFolder('fonts'), id, name) : undefined
    },

    /** Does one queued job, and ends its run. */
    async fetch({ payload, run = '' }: Pick<Job, 'payload' | 'run'>) {
      const { id } = payload as { id: string }
      const font = fonts.find((font) => font.id === id)
      if (!font) return
      const { family } = font
      // A restart interrupted it while its job was queued again.
      if (e.runs.get(run)?.state === 'interrupted') e.runs.reopen(run)
      const signal = e.runs.signalOf(run)
      if (isHere(font) || signal.aborted) {
        end(font)
        e.runs.end(run, 'worked')
        return
      }

      const total = totalOf(font)
      begin(font, total)
      changed('themes')
      const step = e.runs.step(run, `Getting ${family}, once`)
      let tenth = 0
      try {
        await fetchFont(font, diskFolder('fonts'), {
          fetch: e.fetch,
          log: (line) => e.log(`fonts: ${line}`),
          signal,
          progress(got) {
            getting.set(id, { got, total })
            const reached = Math.floor((got * 10) / total)
            if (reached === tenth) return
            tenth = reached
            const detail = `${megabytes(got)} of ${megabytes(total)} MB`
            e.runs.updateStep(step.id, { detail })
            changed('themes')
          },
        })
      } catch (error) {
        // Stop was pressed: that is no failure to tell of.
        const detail = signal.aborted ? undefined : messageOf(error)
        e.runs.updateStep(step.id, { state: 'failed', detail })
        if (detail === undefined) return end(font)
        e.runs.end(run, 'failed', {
          error: {
            line: `${family} couldn’t be got.`,
            detail,
            fix: 'Check the connection, then Get it again.',
          },
        })
        end(font, `${family} couldn’t be got: ${detail}`)
        throw error
      }
      e.runs.updateStep(step.id, { state: 'done', detail: undefined })
      e.runs.end(run, 'worked')
      end(font)
    },
  }
}

function megabytes(bytes: number) {
  return (bytes / 1_000_000).toFixed(1)
}
