import { line, present } from '#packages/contracts'
import { readTool } from '../play/session/views.ts'
import type { PythonCard } from '../types/turns.ts'

/** Letters of its last line. */
const MOST = 120

/** How an experiment’s Python card stands. */
export function pythonOf(experiment: string): PythonCard {
  const { state, blocks } = readTool('python', { experiment })
  if (state !== 'open') return { state }
  const last = blocks.at(-1)
  return present({
    state,
    lines: blocks.length,
    last: last && {
      line: line(last.input.trim().split('\n')[0], MOST),
      failed: last.failed,
    },
  })
}
