import { lineSplitter } from '#packages/helpers'
import { reader } from '../packages/helpers/src/claude-code/reader.ts'

/*
 * What a coding helper’s output costs the engine, whose loop reads it between everything else:
 * 100 MB in the pieces in which a pipe gives it. It can’t take less than parsing the same lines,
 * which is measured beside it.
 */

const PIECE = 64 * 1024
const OUTPUT = 100 * 2 ** 20

const SESSION = { session_id: 'a-session', parent_tool_use_id: null }
const file = 'export const line = “a file’s text”\n'.repeat(400)

function step(id: string): string {
  const input = { file_path: `/work/src/${id}.ts` }
  const use = { type: 'tool_use', id, name: 'Read', input }
  const result = { type: 'tool_result', tool_use_id: id, content: file }
  const lines = [
    { type: 'assistant', message: { content: [use] }, ...SESSION },
    { type: 'user', message: { content: [result] }, ...SESSION },
  ]
  return lines.map((line) => `${JSON.stringify(line)}\n`).join('')
}

const one = Buffer.from(step('use-1'))
const output = Buffer.concat(Array.from({ length: Math.ceil(OUTPUT / one.length) }, () => one))

function timed(hear: (line: string) => unknown): number {
  const lines = lineSplitter(hear)
  const start = performance.now()
  for (let at = 0; at < output.length; at += PIECE) lines.take(output.subarray(at, at + PIECE))
  lines.end()
  return performance.now() - start
}

const parsing = timed((line) => JSON.parse(line))
const reading = timed(reader('/work').feed)
console.log(
  `Claude Code, 100 MB: ${reading.toFixed(0)} ms, ${(reading / parsing).toFixed(2)} times its parsing`,
)
