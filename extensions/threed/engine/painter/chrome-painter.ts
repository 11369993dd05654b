import { createReadStream } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { messageOf, TessaryError } from '#packages/contracts'
import { type ChromeTab, pipeChrome } from '#packages/engine'
import { platformWords } from '#packages/os'
import type { Painter, PaintOptions } from '../types/painter.ts'
import { download } from './download.ts'
import { inScratch } from './in-scratch.ts'
import { bytesInAddress, evaluate, openModel, type PageLook } from './model-tab.ts'
import { turnClip } from './turn-clip.ts'

const ARGS = [
  '--host-resolver-rules=MAP * ~NOTFOUND',
  '--hide-scrollbars',
  '--mute-audio',
  '--disable-extensions',
  '--enable-unsafe-swiftshader',
  // A page reads its GLB.
  '--allow-file-access-from-files',
]

/** Past them a page is given up, or all later ones would wait for it. */
const MINUTES = 2
const CLIP_MINUTES = 15

/** Draws with a Chrome of its own until `closed` is aborted. */
export function chromePainter(closed: AbortSignal): Painter {
  const chrome = pipeChrome({ kind: 'threed', args: ARGS })

  function inPage<Result>(
    page: string,
    look: PageLook,
    { signal, minutes = MINUTES }: PaintOptions & { minutes?: number },
    work: (tab: ChromeTab) => Promise<Result>,
  ): Promise<Result> {
    const stop = signal ? AbortSignal.any([closed, signal]) : closed
    return chrome.page(
      (tab) =>
        whereItHasRoom(tab, async () => {
          await openModel(tab, page, look)
          return work(tab)
        }),
      {
        stopped: () => stop.aborted,
        stop: () => stop.reason,
        timeout: minutes * 60_000,
        late: () => tooMuch(`Drawing this model took longer than ${minutes} minutes.`),
      },
    )
  }

  return {
    still: (page, { w, h, view, clear }, options = {}) =>
      inScratch(async (folder) => {
        const ask = JSON.stringify({ view, clear })
        const blob = `__threed.still(${ask}).then(fetch).then((answer) => answer.blob())`
        return readFile(
          await inPage(page, { w, h, clear }, options, (tab) => download(tab, blob, folder)),
        )
      }),

    clip: (page, clip, options = {}) =>
      turnClip(
        clip.fps,
        (add) =>
          inPage(page, clip, { ...options, minutes: CLIP_MINUTES }, async (tab) => {
            const frames = Math.max(2, Math.round(clip.seconds * clip.fps))
            for (let i = 0; i < frames; i++) {
              await add(bytesInAddress(await evaluate(tab, `__threed.frame(${i}, ${frames})`)))
            }
          }),
        options,
      ),

    convert: (page, format, out, options = {}) =>
      inScratch(async (folder) => {
        const file = await inPage(page, { w: 64, h: 64 }, options, (tab) =>
          download(tab, `__threed.convert('${format}')`, folder),
        )
        // Not moved: Chrome marks what it saves as taken from the web.
        await writeFile(out, createReadStream(file))
      }),

    close: chrome.close,
  }
}

/** What a page says that can’t hold the model, or a file of it. */
const NO_ROOM = /Invalid string length|allocation failed/

async function whereItHasRoom<Result>(
  tab: ChromeTab,
  work: () => Promise<Result>,
): Promise<Result> {
  const tooLarge = `This model is too large for this ${platformWords().computer}.`
  // A page that ran out of memory answers nothing any more.
  const crashed = new Promise<never>((_, reject) => {
    tab.on('Inspector.targetCrashed', () => reject(tooMuch(tooLarge)))
  })
  try {
    return await Promise.race([tab.send('Inspector.enable').then(work), crashed])
  } catch (error) {
    throw NO_ROOM.test(messageOf(error)) ? tooMuch(tooLarge) : error
  }
}

function tooMuch(line: string) {
  return new TessaryError(line, { fix: 'Make a lighter version of it, then try again.' })
}
