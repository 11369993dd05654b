import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { present, TessaryError } from '#packages/contracts'
import { makeId } from '#packages/store'
import { dropKept, keepFolder, putBack } from './draw/kept-folder.ts'
import { changedBetween, snapshot } from './folder/sources.ts'
import { reached } from './life/reached.ts'
import { syncDesign } from './scaffold/sync-design.ts'
import { tidy } from './scaffold/tidy.ts'
import { hooks } from './store/hooks.ts'
import { patch } from './store/projects.ts'
import { writeIn } from './test-folder.ts'
import type { DrawAsk, Drawn, DrawWork } from './types/drawing.ts'
import type { DesignHooks } from './types/store.ts'

/** What the drawer does with one request. */
export interface Played {
  /** Texts by path; null removes the file. */
  files?: Record<string, string | null>
  said?: string
  /** US dollars. */
  usd?: number
  session?: string
  /** Why the request needs more than its scope. */
  wider?: string
  /** It answers in words. */
  answer?: string
  /** It fails with this line, and its files are put back. */
  fails?: string
  /** Once its files are written, it waits for this. */
  until?: Promise<unknown>
}

/**
 * A drawer that writes files in place of a model’s. It keeps to what every drawer keeps to: the
 * folder is kept before it begins and put back when it fails or is stopped.
 *
 *     const drawer = testDrawer()
 *     drawer.plays({ files: { 'src/screens/Home.tsx': HOME }, said: 'Drew a home screen.' })
 *     await request(project, ask, work)
 */
export function testDrawer() {
  const script: Played[] = []
  const asked: { dir: string; key: string; ask: DrawAsk; work: DrawWork }[] = []

  const drawInFolder: DesignHooks['drawInFolder'] = async (dir, _name, key, ask, work, step) => {
    asked.push({ dir, key, ask, work })
    const { files = {}, said = '', usd = 0, until, fails, ...answered } = script.shift() ?? {}
    const turn = makeId('t')
    const before = keepFolder(dir, turn)
    const were = snapshot(dir)

    for (const [path, text] of Object.entries(files)) {
      if (text === null) rmSync(join(dir, path))
      else writeIn(dir, path, text)
    }
    const changed = changedBetween(were, snapshot(dir))
    const newFiles = changed.filter((path) => !were.has(path))
    const drawer = work.by
    const isOption = key.includes('~')
    if (!isOption) {
      patch(key, ({ drawing }) =>
        drawing
          ? {
              drawing: present({
                ...drawing,
                turn,
                drawer,
                touched: changed,
                made: newFiles,
                before,
              }),
            }
          : {},
      )
    }
    step('Drawing what was asked for', 'done', true)
    step('Checked it in light and dark', 'done', false)

    await until
    if (fails !== undefined || work.signal?.aborted) {
      putBack(dir, turn, present({ paths: changed, made: new Set(newFiles), before }))
      dropKept(dir, turn)
      const line = fails ?? 'Stopped. The design stays as it was.'
      throw new TessaryError(line, { status: 409 })
    }
    syncDesign(dir)
    tidy(dir)
    const screens = reached(dir, changed)
    return present<Drawn>({ ...answered, changed, said, usd, screens, kept: turn })
  }

  hooks.drawInFolder = drawInFolder
  return {
    /** What it was asked, in order. */
    asked,
    /** Requests to come, one after the other. One that isn’t scripted changes nothing. */
    plays: (...next: Played[]) => void script.push(...next),
  }
}
