/*
 * Checks the single options object that several steps take, against a table of the names each step
 * knows and needs. optionsOf reports unknown and missing names, then returns the known entries for
 * the step's own builder to read.
 */
import type { CallExpression, CompileContext, Entries } from '../context.ts'
import { report } from '../report.ts'
import { entries } from '../values/entries.ts'
import { listed } from '../words.ts'

/** The steps that take one object of options. */
const STEPS = {
  llm: { options: ['prompt', 'returns', 'model', 'files'], required: ['prompt'] },
  noul: {
    options: ['state', 'instructions', 'criteria'],
    required: ['state', 'instructions'],
  },
  choice: {
    options: ['state', 'instructions', 'criteria'],
    required: ['state', 'instructions', 'criteria'],
  },
  score: {
    options: ['state', 'instructions', 'criteria', 'items'],
    required: ['state', 'instructions', 'criteria'],
  },
  extract: { options: ['state', 'fields'], required: ['state', 'fields'] },
  summarize: { options: ['state', 'as'], required: ['state'] },
  match: { options: ['state', 'pattern', 'fields'], required: ['state', 'pattern'] },
}

/** The options that the step knows; undefined after reporting that there is no such object. */
export function optionsOf(
  context: CompileContext,
  call: CallExpression,
  step: keyof typeof STEPS,
): Entries | undefined {
  // `step` is used both to find the rules and as the word in every message.
  const { options, required } = STEPS[step]
  const [given] = call.arguments
  if (call.arguments.length !== 1 || given?.type !== 'ObjectExpression') {
    // The example is made from the required names, so extract shows extract({ state: …, fields: …
    // }).
    const shape = `${step}({ ${required.map((name) => `${name}: …`).join(', ')} })`
    return report(context, call, `${step} takes one object of options: write ${shape}`)
  }
  const properties = entries(context, given)
  if (!properties) return undefined

  for (const [key, { key: node }] of properties) {
    if (options.includes(key)) continue
    const message =
      key === 'items'
        ? 'items is allowed on score only: remove it, or ask with score'
        : `${step} has no option ${key}: its options are ${listed(options)}`
    report(context, node, message)
  }
  // A missing option is reported but doesn't stop the return, so a builder must still test what it
  // gets from the map. In exchange, the options that are there get checked too.
  for (const name of required) {
    if (!properties.has(name)) report(context, given, `${step} needs ${name}: add ${name}: …`)
  }
  // Unknown options are dropped here, so their values aren't read by the builder.
  return new Map([...properties].filter(([key]) => options.includes(key)))
}
