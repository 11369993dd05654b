import { renameSync, writeFileSync } from 'node:fs'
import { performance } from 'node:perf_hooks'
import type { Programs } from '#packages/engine'
import type { FetchLike } from '#packages/store/light.ts'
import { isStream } from '../normal/content-type.ts'
import { notedBody } from '../record/fetch/noted-body.ts'

export interface BusyNote {
  fetch(fetch: FetchLike): FetchLike
  programs(programs: Programs): Programs
  stop(): void
}

const EVERY_MS = 150

/** Tells in a file how many exchanges with the world go on, and when the last one ended. */
export function busyNote(file: string | undefined): BusyNote {
  let inflight = 0
  let last = wallMs()
  let current = ''

  function write() {
    if (!file) return
    const note = JSON.stringify({ inflight, last })
    if (note === current) return
    try {
      // Whoever looks reads the old note or the new one.
      const draft = `${file}.draft`
      writeFileSync(draft, note)
      renameSync(draft, file)
      current = note
    } catch {
      // The flow goes on without its note; the next look tries again.
    }
  }
  const timer = file ? setInterval(write, EVERY_MS).unref() : undefined

  /** Answers what ends the exchange. */
  function begin() {
    inflight++
    return () => {
      inflight = Math.max(0, inflight - 1)
      last = wallMs()
    }
  }

  return {
    fetch: (fetch) => async (input, init) => {
      const end = begin()
      let response: Response
      try {
        response = await fetch(input, init)
      } catch (error) {
        end()
        throw error
      }
      const { body, headers } = response
      if (body && isStream(headers.get('content-type') ?? '')) {
        return new Response(notedBody(body, { piece() {}, end }), response)
      }
      end()
      return response
    },

    programs: ({ exec, spawn }) => ({
      async exec(...run) {
        const end = begin()
        return exec(...run).finally(end)
      },
      spawn(...run) {
        const program = spawn(...run)
        const end = begin()
        program.done.then(end, end)
        return program
      },
    }),

    stop() {
      clearInterval(timer)
      write()
    },
  }
}

/** The engine’s clock counts whole milliseconds, and may be a replay’s. */
function wallMs(): number {
  return performance.timeOrigin + performance.now()
}
