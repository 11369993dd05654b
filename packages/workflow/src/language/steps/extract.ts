/*
 * Builds an `extract` node from a state value and an object that describes the fields to find. The
 * options come through optionsOf, then state and fields are read independently, so a mistake in
 * one doesn't hide mistakes in the other. A field's description may carry its kind as an ending,
 * which is split off here. One bad field refuses the whole node.
 */
import type { ExtractKind, Named, NodeBody } from '../../graph.ts'
import type { CallExpression, CompileContext, Expression, WalkPosition } from '../context.ts'
import { report } from '../report.ts'
import { entries } from '../values/entries.ts'
import { readValue } from '../values/read-value.ts'
import { isFieldName } from './fields.ts'
import { fixedString } from './fixed-string.ts'
import { optionsOf } from './options.ts'

type ExtractBody = Extract<NodeBody, { kind: 'extract' }>
type Field = ExtractBody['fields'][string]

/** What words may end in to say what the field holds. */
const KIND_ENDING = /:\s*(number|time|list)\s*$/
const SHAPE =
  "write fields: { kind: 'the error type', count: 'how many times it happened: number' }"

export function extractBody(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
): ExtractBody | undefined {
  const options = optionsOf(context, call, 'extract')
  const stateNode = options?.get('state')?.value
  const fieldsNode = options?.get('fields')?.value
  const state = stateNode && readValue(context, stateNode, where)
  const fields = fieldsNode && extractFields(context, fieldsNode, where)
  // Missing required options were reported by optionsOf, so an absent node just falls through to
  // undefined here.
  return state && fields && { kind: 'extract', state, fields }
}

function extractFields(
  context: CompileContext,
  value: Expression,
  where: WalkPosition,
): Named<Field> | undefined {
  if (value.type !== 'ObjectExpression') {
    const what = "extract's fields are an object of names and what each is"
    return report(context, value, `${what}: ${SHAPE}`)
  }
  const properties = entries(context, value)
  if (!properties) return undefined
  if (properties.size === 0) {
    return report(context, value, `extract needs at least one field: ${SHAPE}`)
  }
  // The name and the words are both checked before either can refuse the field, so a field wrong
  // in both ways gets two reports.
  const fields = [...properties].map(([name, property]) => {
    const nameFits = isFieldName(context, name, property)
    const field = fieldOf(context, name, property.value, where)
    return nameFits && field ? ([name, field] as const) : undefined
  })
  const read = fields.filter((field) => field !== undefined)
  return read.length === fields.length ? Object.fromEntries(read) : undefined
}

function fieldOf(
  context: CompileContext,
  name: string,
  value: Expression,
  where: WalkPosition,
): Field | undefined {
  // Passing `where` lets the words come from a const in scope as well as from a string written in
  // place.
  const words = fixedString(value, where)
  if (words === undefined) {
    const fix = `write what ${name} is as a plain string, and put the value from the run in state`
    return report(context, value, `The words of a field are fixed: ${fix}`)
  }
  // 'how many times it happened: number' gives kind 'number' and leaves 'how many times it
  // happened'. An ending outside the three known words, as in 'the page: url', is no match and
  // stays part of the text.
  const kind = KIND_ENDING.exec(words)?.[1] as ExtractKind | undefined
  const says = words.replace(KIND_ENDING, '').trim()
  // Words made of nothing but an ending, such as ': list', leave an empty string and go on to the
  // report.
  if (says !== '') return { says, kind: kind ?? 'text' }
  const fix = `write what ${name} is in plain words`
  return report(context, value, `The words of ${name} are empty: ${fix}`)
}
