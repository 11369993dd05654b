import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { performance } from 'node:perf_hooks'
import type {
  HelperEvent,
  HelperEventKind,
  Mask,
  RecordConfig,
  WrapperTurn,
} from '../types/index.ts'
import { commitsSince, headOf } from './commits.ts'
import { folderFiles } from './folder-files.ts'
import { isTurn } from './is-turn.ts'
import { writeWhole } from './write-whole.ts'

const SOON_MS = 50
/** Writing may take a tenth of the time. */
const REST = 10

/**
 * Keeps a run as it goes on: when the engine closes, the recorder reads what is there, while the
 * helper still ends.
 */
export function runNotes({ raw, helper, home }: RecordConfig, args: string[], mask?: Mask) {
  const folder = isTurn(args) ? process.cwd() : ''
  const look = folder ? folderFiles(folder, { home, mask }) : undefined
  const head = folder ? headOf(folder) : undefined
  const before = look?.()
  const start = Date.now()
  const turn: WrapperTurn = { helper, args, cwd: folder, before, start, took: 0, events: [] }
  const file = join(raw, `${start}-${process.pid}.json`)
  let restMs = SOON_MS
  let timer: NodeJS.Timeout | undefined

  function keepChanged(path: string, name: string, bytes: Buffer) {
    const blob = join(raw, 'blobs', name)
    if (before?.[path] !== name && !existsSync(blob)) writeWhole(blob, bytes, raw)
  }

  function save() {
    clearTimeout(timer)
    timer = undefined
    const began = performance.now()
    turn.took = Date.now() - start
    try {
      if (before) turn.after = look?.(keepChanged)
      writeWhole(file, JSON.stringify(turn), raw)
    } catch {
      // The recorder has stopped and taken its folder away. The helper’s work goes on.
    }
    restMs = Math.max(SOON_MS, REST * (performance.now() - began))
  }

  function changed() {
    timer ??= setTimeout(save, restMs).unref()
  }

  return {
    add(kind: HelperEventKind, text: string): HelperEvent {
      const event: HelperEvent = [Date.now() - start, kind, text]
      turn.events.push(event)
      changed()
      return event
    },
    changed,
    save,
    end(code: number | null) {
      turn.code = code
      const commits = folder ? commitsSince(folder, head) : []
      const at = Date.now() - start
      for (const commit of commits) turn.events.push([at, 'commit', JSON.stringify(commit)])
      save()
    },
  }
}

export type RunNotes = ReturnType<typeof runNotes>
