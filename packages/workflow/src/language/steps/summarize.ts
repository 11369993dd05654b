import { type NodeBody, SUMMARIZE_FORMS, type SummarizeForm } from '../../graph.ts'
import type { CallExpression, CompileContext, Expression, WalkPosition } from '../context.ts'
import { report } from '../report.ts'
import { readValue } from '../values/read-value.ts'
import { fixedString } from './fixed-string.ts'
import { optionsOf } from './options.ts'

export function summarizeBody(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
): Extract<NodeBody, { kind: 'summarize' }> | undefined {
  const options = optionsOf(context, call, 'summarize')
  const read = options?.get('state')?.value
  const form = options?.get('as')?.value
  const state = read && readValue(context, read, where)
  const as = form ? summaryForm(context, form, where) : 'a line'
  return state && as && { kind: 'summarize', state, as }
}

function summaryForm(
  context: CompileContext,
  value: Expression,
  where: WalkPosition,
): SummarizeForm | undefined {
  const words = fixedString(value, where)
  const form = SUMMARIZE_FORMS.find((each) => each === words)
  if (form) return form
  const forms = "'a line', 'a paragraph' or 'bullets', as a plain string"
  return report(context, value, `summarize's as is ${forms}; leave it out for a line`)
}
