import { lineSplitter } from '#packages/helpers'
import { reader as claudeReader } from '../packages/helpers/src/claude-code/reader.ts'
import { reader as codexReader } from '../packages/helpers/src/codex/reader.ts'

/*
 * What a coding helper’s output costs the engine, whose loop reads it between everything else:
 * 100 MB in the pieces in which a pipe gives it. It can’t take less than parsing the same lines,
 * which is measured beside it.
 */

const PIECE = 64 * 1024
const OUTPUT = 100 * 2 ** 20
const file = 'export const line = “a file’s text”\n'.repeat(400)

const use = { type: 'tool_use', id: 'use-1', name: 'Read', input: { file_path: '/work/src/a.ts' } }
const result = { type: 'tool_result', tool_use_id: 'use-1', content: file }
const session = { session_id: 'a-session', parent_tool_use_id: null }
const claude = claudeReader('/work')
compare(
  'Claude Code',
  [
    { type: 'assistant', message: { content: [use] }, ...session },
    { type: 'user', message: { content: [result] }, ...session },
  ],
  claude.feed,
)

const item = { type: 'commandExecution', id: 'item-1', command: "/bin/bash -lc 'cat src/a.ts'" }
const read = { ...item, exitCode: 0, aggregatedOutput: file }
const codex = codexReader('/work')
compare(
  'Codex',
  [
    { method: 'item/started', params: { threadId: 'a-thread', item } },
    { method: 'item/completed', params: { threadId: 'a-thread', item: read } },
  ],
  (line) => {
    const { method, params } = JSON.parse(line)
    codex.feed(method, params)
  },
)

function compare(name: string, step: object[], hear: (line: string) => unknown) {
  const one = Buffer.from(step.map((line) => `${JSON.stringify(line)}\n`).join(''))
  const output = Buffer.concat(Array.from({ length: Math.ceil(OUTPUT / one.length) }, () => one))
  const parsing = timed(output, (line) => JSON.parse(line))
  const reading = timed(output, hear)
  console.log(
    `${name}, 100 MB: ${reading.toFixed(0)} ms, ${(reading / parsing).toFixed(2)} times its parsing`,
  )
}

function timed(output: Buffer, hear: (line: string) => unknown): number {
  const lines = lineSplitter(hear)
  const start = performance.now()
  for (let at = 0; at < output.length; at += PIECE) lines.take(output.subarray(at, at + PIECE))
  lines.end()
  return performance.now() - start
}
