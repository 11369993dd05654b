import { readFile } from 'node:fs/promises'
import { inTurn } from '#packages/contracts'
import { type Engine, perEngine } from '#packages/engine'
import type { PictureWork } from './child/types.ts'
import { type PictureProcess, PicturesLost, startPictures } from './picture-process.ts'
import { placeWhole, type Scratch, scratchFor } from './scratch.ts'
import type { Pictures } from './types.ts'

const IDLE_MS = 60_000

/** The pictures’ process of the engine in hand. It starts with the first picture. */
export const pictures: () => Pictures = perEngine((e) => {
  const scratch = scratchFor(e)
  const { ask, pace } = picturesAsked(e, scratch)

  return {
    pace,

    facts: (source, signal) =>
      scratch.lend(source, signal, ({ file }) => ask({ do: 'facts', source: file })),

    write: (source, out, change, signal) =>
      scratch.lend(source, signal, async ({ pixels, draft }) => {
        const size = await ask({ do: 'write', source: await pixels(), out: draft, change })
        signal?.throwIfAborted()
        await placeWhole(draft, out)
        return size
      }),

    bytes: (source, change, signal) =>
      scratch.lend(source, signal, async ({ pixels, draft }) => {
        await ask({ do: 'write', source: await pixels(), out: draft, change })
        return readFile(draft)
      }),

    grey: (source, { width, height }, signal) =>
      scratch.lend(source, signal, async ({ pixels }) => {
        const levels = await ask({ do: 'grey', source: await pixels(), width, height })
        return Buffer.from(levels, 'base64')
      }),
  }
})

/** One process for all pictures, as long as there are any. */
function picturesAsked(e: Engine, { folder, reads, drop }: Scratch) {
  const closed = new AbortController()
  e.onClose(() => {
    closed.abort()
    drop()
  })
  let background = false
  let shared: PictureProcess | undefined
  let stopIdling = () => {}
  const [next, alone] = [inTurn(), inTurn()]

  async function start() {
    const { signal } = closed
    return startPictures({ reads: await reads, writes: folder, background, signal })
  }
  async function running() {
    if (shared && !shared.ended() && shared.background === background) return shared
    // A process can’t take back its low priority.
    shared?.leave()
    shared = await start()
    return shared
  }

  return {
    pace(isBackground: boolean) {
      background = isBackground
    },

    async ask<Work extends PictureWork>(work: Work) {
      try {
        stopIdling()
        return await (await next(running)).ask(work)
      } catch (error) {
        closed.signal.throwIfAborted()
        if (!(error instanceof PicturesLost)) throw error
        e.log('media: the pictures’ process ended early', error.errors)
        // Whichever picture it was: each that was in work is tried again by itself.
        return await alone(async () => {
          const own = await start()
          return own.ask(work).finally(own.end)
        })
      } finally {
        stopIdling()
        stopIdling = e.after(IDLE_MS, 'ending the pictures’ process', () => {
          shared?.leave()
          shared = undefined
        })
      }
    },
  }
}
