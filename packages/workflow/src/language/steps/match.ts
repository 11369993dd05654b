/*
 * Compiles a `match` call, whose regular expression is written in the program and whose fields
 * each read one capture group. patternOf checks the flags, compiles the expression and learns its
 * groups. The fields then come either from an explicit `fields` object, checked against those
 * groups, or from the named groups themselves. The node keeps the pattern and flags as strings
 * rather than a RegExp.
 */
import type { Named, NodeBody } from '../../graph.ts'
import type { CallExpression, CompileContext, Expression, WalkPosition } from '../context.ts'
import { report } from '../report.ts'
import { entries } from '../values/entries.ts'
import { readValue } from '../values/read-value.ts'
import { isFieldName } from './fields.ts'
import { optionsOf } from './options.ts'

const SHAPE =
  'write match({ state: input.item.text, pattern: /Error: (?<kind>[A-Z_]+)/ }), each field a named group'

/**
 * What patternOf learned about a valid expression. The node is kept so that later messages about
 * groups can point at the pattern.
 */
interface Pattern {
  node: Expression
  pattern: string
  flags: string
  /** How many groups it has, named ones included. */
  groups: number
  /**
   * Names of the named groups; there can be fewer of them than `groups` counts.
   */
  names: string[]
}

export function matchBody(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
): Extract<NodeBody, { kind: 'match' }> | undefined {
  const options = optionsOf(context, call, 'match')
  const stateNode = options?.get('state')?.value
  const patternNode = options?.get('pattern')?.value
  const fieldsNode = options?.get('fields')?.value
  const state = stateNode && readValue(context, stateNode, where)
  const pattern = patternNode && patternOf(context, patternNode)
  // Fields can't be checked without a pattern, so a refused pattern skips them and avoids messages
  // about groups that were never counted.
  const fields =
    pattern &&
    (fieldsNode ? matchFields(context, fieldsNode, pattern) : namedGroups(context, pattern))
  if (!state || !pattern || !fields) return undefined
  return { kind: 'match', state, pattern: pattern.pattern, flags: pattern.flags, fields }
}

function patternOf(context: CompileContext, node: Expression): Pattern | undefined {
  // A regular expression in place is a Literal with a `regex` part; strings and numbers are
  // Literals without one and are refused with everything else.
  const regex = node.type === 'Literal' ? node.regex : undefined
  if (!regex) {
    const what = "match's pattern is a regular expression written in place"
    return report(context, node, `${what}, fixed when the program is written: ${SHAPE}`)
  }
  const { pattern, flags } = regex
  // Checked before compiling, so the message can offer the same pattern with the refused flags
  // taken out: /a/gi becomes /a/i.
  if (!/^[imsuv]*$/.test(flags)) {
    const fix = `write /${pattern}/${flags.replace(/[^imsuv]/g, '')}`
    const why = 'match reads the first match only, so its pattern takes no g or y flag'
    return report(context, node, `${why}: ${fix}`)
  }
  try {
    // The empty alternative matches at once, and its match lists every group.
    const match = new RegExp(`|${pattern}`, flags).exec('')
    // The first entry of a match is the whole text matched, so it is taken off. /Error:
    // (?<kind>[A-Z_]+)/ gives a length of 2, so one group, with names ['kind'].
    const groups = (match?.length ?? 1) - 1
    return { node, pattern, flags, groups, names: Object.keys(match?.groups ?? {}) }
  } catch {
    return report(context, node, `This regular expression doesn't compile: ${SHAPE}`)
  }
}

function namedGroups(
  context: CompileContext,
  { node, groups, names }: Pattern,
): Named<string> | undefined {
  // Each field takes its group's name and points at that same name, as in { kind: 'kind' }. Groups
  // without a name are left out as soon as one group has a name.
  if (names.length > 0) return Object.fromEntries(names.map((name) => [name, name]))
  return report(
    context,
    node,
    groups === 0
      ? "match's pattern has no group to read: name each field as a group, as in /(?<kind>[A-Z_]+)/"
      : "match's pattern names no group: name each, as in (?<kind>…), or give fields: { kind: 1 } with each group's number",
  )
}

function matchFields(
  context: CompileContext,
  value: Expression,
  pattern: Pattern,
): Named<string | number> | undefined {
  const properties = value.type === 'ObjectExpression' ? entries(context, value) : undefined
  // Covers a value that isn't an object, entries that couldn't be read, and an empty object.
  if (!properties?.size) {
    const fix = 'write fields: { kind: 1, page: 2 }'
    return report(context, value, `match's fields are an object of names and group numbers: ${fix}`)
  }
  // Runs both checks on each field before refusing, so a bad name and a bad group are both
  // reported.
  const fields = [...properties].map(([name, property]) => {
    const nameFits = isFieldName(context, name, property)
    const group = groupOf(context, name, property.value, pattern)
    return nameFits && group !== undefined ? ([name, group] as const) : undefined
  })
  const read = fields.filter((field) => field !== undefined)
  return read.length === fields.length ? Object.fromEntries(read) : undefined
}

function groupOf(
  context: CompileContext,
  field: string,
  value: Expression,
  { groups, names }: Pattern,
): string | number | undefined {
  const group = value.type === 'Literal' ? value.value : undefined
  // A group can be given by its name as well as by number, though a name must be one the pattern
  // has.
  if (typeof group === 'string' && names.includes(group)) return group
  // Numbers start at 1, since 0 would be the whole match. With two groups, 1 and 2 pass, while 0,
  // 3 and 1.5 are reported.
  if (typeof group === 'number' && Number.isInteger(group) && group >= 1 && group <= groups) {
    return group
  }
  return report(
    context,
    value,
    groups === 0
      ? `match's pattern has no group for ${field}: put the part to read in ( ), and give its number`
      : `${field} is the number of one of the pattern's groups, 1 to ${groups}, written as it is: write ${field}: 1`,
  )
}
