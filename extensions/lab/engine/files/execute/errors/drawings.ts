import type { BadLine } from '../../../types/files.ts'
import { fileLine } from './file-line.ts'
import { type ErrorForm, firstMatch, headed, type Printed, placeOfError } from './printed.ts'

/** Of what draws diagrams, sets papers and sends requests. */
export const DRAWINGS: Record<string, ErrorForm> = {
  d2: fileLine(({ name }) => `(?:^|[\\s/\\\\])${name}:(?<line>\\d+):\\d+: (?<words>.*)$`),
  dot: fileLine(({ path }) => `^Error: ${path}: (?<words>.*\\bin line (?<line>\\d+).*)$`),
  typst: (printed) => pointed(printed, '┌─'),
  hurl: (printed) => pointed(printed, '-->'),
  mermaid,
  plantuml,
  latex,
}

/** The error stands above an arrow that points to its place. */
function pointed({ lines, path }: Printed, arrow: string): BadLine | undefined {
  const place = `^\\s*${arrow} ${path}:(?<line>\\d+):\\d+`
  const match = placeOfError(lines, place, /^\s*error: (?<words>.*)$/)
  if (!match) return undefined
  const { line } = match.place.groups
  if (!match.error) return headed(line, `line ${line}`, '', '')
  return headed(line, (match.error.groups.words ?? '').trim(), 'error')
}

function mermaid({ lines }: Printed): BadLine | undefined {
  const place = firstMatch(lines, /Parse error on line (?<line>\d+)/)
  if (!place) return undefined
  const next = lines.slice(place.at + 1, place.at + 5).map((line) => line.trim())
  const expects = next.find((line) => line.startsWith('Expecting '))
  return headed(place.groups.line, expects ?? place.text, 'Parse error', expects ?? '')
}

function plantuml({ lines, path }: Printed): BadLine | undefined {
  const place = firstMatch(lines, `^Error line (?<line>\\d+) in file: ${path}\\s*$`)
  if (!place) return undefined
  return headed(place.groups.line, lines[place.at + 1]?.trim() || place.text.trim(), '')
}

/** It names no file. */
function latex({ lines }: Printed): BadLine | undefined {
  const error = firstMatch(lines, /^! (?!\s*==> Fatal error)(?<words>.*)$/)
  const place = error && firstMatch(lines, /^l\.(?<line>\d+)/, error.at)
  return place && headed(place.groups.line, (error.groups.words ?? '').trim(), '')
}
