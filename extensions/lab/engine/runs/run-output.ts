import { appendFileSync, closeSync, openSync, readFileSync } from 'node:fs'
import { outPath } from '../places/records.ts'
import { pileFor } from '../places/workspace.ts'

/** Letters of a run’s output that its record holds. */
export const OUT_KEEP = 8 * 1024
/** Bytes after which the file of a run’s output grows no more. */
const OUT_MOST = 20 * 1024 * 1024

interface OutputLine {
  text: string
  isError: boolean
}

/**
 * What a run prints: a file, and its end at hand. The lines of one turn of the loop are written and told
 * together, as a program may print without pause. Where the disk takes no more, the run goes on.
 */
export function runOutput(path: string, onLine: (line: string, isError: boolean) => void) {
  let file = openOutput(path)
  let bytes = 0
  let tail = ''
  let lines: OutputLine[] = []
  let soon: NodeJS.Immediate | undefined

  function flush() {
    clearImmediate(soon)
    soon = undefined
    if (lines.length === 0) return
    const news = lines
    lines = []
    const text = news.map((line) => `${line.text}\n`).join('')
    write(text)
    tail = (tail + text).slice(-OUT_KEEP)
    for (const line of news) onLine(line.text, line.isError)
  }

  function write(text: string) {
    if (file === undefined || bytes >= OUT_MOST) return
    try {
      appendFileSync(file, text)
      bytes += Buffer.byteLength(text)
    } catch {
      close()
    }
  }

  function close() {
    if (file !== undefined) closeSync(file)
    file = undefined
  }

  return {
    add(text: string, isError: boolean) {
      for (const line of text.replace(/\n$/, '').split('\n')) lines.push({ text: line, isError })
      soon ??= setImmediate(flush)
    },
    /** The end of what came so far. */
    tail() {
      flush()
      return tail
    },
    close() {
      flush()
      close()
    },
  }
}

/** All that a run printed, as its file has it; empty when it can’t be read. */
export function outputOf(experiment: string, n: number): string {
  try {
    return readFileSync(outPath(pileFor(experiment), n), 'utf8')
  } catch {
    return ''
  }
}

function openOutput(path: string): number | undefined {
  try {
    return openSync(path, 'a')
  } catch {
    return undefined
  }
}
