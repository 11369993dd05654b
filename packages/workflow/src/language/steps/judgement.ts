/*
 * Compiles the three judgement steps, `noul`, `choice` and `score`, which share state and
 * instructions but differ in the shape of their criteria. judgementBody reads the shared part
 * first, then branches on the word to a criteria reader of its own. Results are held back until
 * the parts of that branch have been read, so problems in several options surface together.
 * Throughout, undefined means a part is missing or was refused, while null means an optional part
 * was left out.
 */
import type { Named, NodeBody } from '../../graph.ts'
import type { CallExpression, CompileContext, Expression, WalkPosition } from '../context.ts'
import { report } from '../report.ts'
import { entries } from '../values/entries.ts'
import { listOf, readValue } from '../values/read-value.ts'
import { judgementWords } from './fixed-string.ts'
import { optionsOf } from './options.ts'

type Word = 'noul' | 'choice' | 'score'
type JudgementBody = Extract<NodeBody, { kind: Word }>

export function judgementBody(
  context: CompileContext,
  call: CallExpression,
  word: Word,
  where: WalkPosition,
): JudgementBody | undefined {
  const options = optionsOf(context, call, word)
  if (!options) return undefined
  const optionNode = (name: string) => options.get(name)?.value
  // The destructured names follow the order of this list of keys, so the two must be changed
  // together.
  const [stateNode, instructionsNode, criteriaNode, itemsNode] = [
    'state',
    'instructions',
    'criteria',
    'items',
  ].map(optionNode)

  const state = stateNode && readValue(context, stateNode, where)
  const instructions =
    instructionsNode && judgementWords(context, instructionsNode, where, 'instructions')
  // The shared part exists only when both halves do; each branch tests it after reading its own
  // criteria, so their mistakes are reported too.
  const common = state && instructions !== undefined ? { state, instructions } : undefined

  if (word === 'noul') {
    // Criteria are optional for this word: leaving them out gives null, which goes into the node,
    // while undefined refuses it.
    const criteria = criteriaNode ? noulCriteria(context, criteriaNode, where) : null
    if (!common || criteria === undefined) return undefined
    return { kind: word, ...common, criteria }
  }
  if (word === 'choice') {
    const criteria = criteriaNode && choiceCriteria(context, criteriaNode, where)
    return common && criteria && { kind: word, ...common, criteria }
  }
  const criteria = criteriaNode && scoreCriteria(context, criteriaNode, where)
  // Here null means the score has no items, and undefined means items were written but couldn't be
  // read as a list.
  const items = itemsNode ? listOf(context, itemsNode, where, "score's items") : null
  if (!common || !criteria || items === undefined) return undefined
  return { kind: word, ...common, criteria, items }
}

function noulCriteria(context: CompileContext, value: Expression, where: WalkPosition) {
  // A value that isn't an object joins the case of wrong keys below, so both get the same message
  // about the shape.
  const properties = value.type === 'ObjectExpression' ? entries(context, value) : undefined
  const yes = properties?.get('true')?.value
  const no = properties?.get('false')?.value
  // Checking the size as well as both keys refuses a third entry, as in { true: '…', false: '…',
  // maybe: '…' }.
  if (!yes || !no || properties?.size !== 2) {
    const fix = 'write what yes means and what no means, and nothing else'
    return report(context, value, `noul's criteria are { true: '…', false: '…' }: ${fix}`)
  }
  // Both sides are read before either is tested, so two faulty descriptions give two reports.
  const words = {
    true: judgementWords(context, yes, where, 'each criterion'),
    false: judgementWords(context, no, where, 'each criterion'),
  }
  if (words.true === undefined || words.false === undefined) return undefined
  return { true: words.true, false: words.false }
}

function choiceCriteria(
  context: CompileContext,
  value: Expression,
  where: WalkPosition,
): Named<string> | undefined {
  if (value.type !== 'ObjectExpression') {
    const fix = "write criteria: { bug: 'what bug means', feature: 'what feature means' }"
    return report(context, value, `choice's criteria are an object of options: ${fix}`)
  }
  const properties = entries(context, value)
  if (!properties) return undefined
  // Refused words stay in the list as undefined, so the count below is of options written, not of
  // options read well.
  const options = [...properties].map(
    ([option, { value: means }]) =>
      [option, judgementWords(context, means, where, 'each criterion')] as const,
  )
  if (options.length < 2) {
    return report(context, value, 'choice needs at least two options in criteria: add another')
  }
  return options.some(([, words]) => words === undefined)
    ? undefined
    : (Object.fromEntries(options) as Named<string>)
}

function scoreCriteria(
  context: CompileContext,
  value: Expression,
  where: WalkPosition,
): string[] | undefined {
  if (value.type !== 'ArrayExpression') {
    const fix = "write criteria: ['the lowest level', …, 'the highest level']"
    return report(context, value, `score's criteria are a list of levels, lowest first: ${fix}`)
  }
  // A list can have a hole, as in ['low', , 'high']. A hole has no node of its own, so the report
  // points at the whole list.
  const levels = value.elements.map((level) =>
    level && level.type !== 'SpreadElement'
      ? judgementWords(context, level, where, 'each criterion')
      : report(context, level ?? value, 'Write each level of score as a plain string'),
  )
  if (levels.length < 2) {
    return report(context, value, 'score needs at least two levels in criteria: add another')
  }
  const read = levels.filter((level) => level !== undefined)
  // One refused level refuses them all: dropping it would shift the levels after it, and their
  // order carries meaning, lowest first.
  return read.length === levels.length ? read : undefined
}
