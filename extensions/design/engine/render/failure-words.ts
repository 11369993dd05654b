import { upperFirst } from '#packages/contracts'
import type { BuildProblem } from '../types/rendering.ts'
import { problemLine } from './build-bundle.ts'

const MOST_LINES = 3
const MOST_LETTERS = 240

/** What keeps a screen’s own bundle from being built, in a few lines for people. */
export function buildSaid(problems: BuildProblem[], base: string): string[] {
  const lines = [...new Set(problems.map((problem) => problemSaid(problem, base)))]
  const firstLines = lines
    .slice(0, MOST_LINES)
    .map((line, n) => (n === 0 ? line : upperFirst(line)))
  return lines.length > MOST_LINES
    ? [...firstLines, `And ${lines.length - MOST_LINES} more.`]
    : firstLines
}

function problemSaid(problem: BuildProblem, base: string) {
  const [, missing] = /^Could not resolve ["“'](.+?)["”']/.exec(problem.text) ?? []
  if (!missing) return problemLine(problem)
  return `${whoseFile(problem.file, base)} imports ${missing}, which isn’t in the design.`
}

function whoseFile(file: string | undefined, base: string) {
  if (!file || file.startsWith(`src/screens/${base}.`)) return 'it'
  const [, component] = /^src\/components\/([A-Z]\w*)(?:\.[a-z-]+)?\.tsx$/.exec(file) ?? []
  return component ?? file.replace(/^src\//, '').replace(/\.[jt]sx?$/, '')
}

/** React’s error in words; `said` is what its development build says of it. */
export function plainReact(code: string, said: string): string {
  if (code === '426' || said.includes('suspended while responding to synchronous input')) {
    return 'a part of it waits for something to load (React.lazy, use() or a promise) that never came. A still picture can’t wait: import that part directly, or give it its data at once.'
  }
  return said ? `React says: ${said}` : `React stopped with its error ${code}.`
}

/** The first line that says something, short enough for a card. */
export function firstLine(text: string): string {
  const line = text.trim().split('\n', 1)[0]?.trimEnd() ?? ''
  return line.length > MOST_LETTERS ? `${line.slice(0, MOST_LETTERS - 1)}…` : line
}
