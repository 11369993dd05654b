import { isRecord, parseJson } from '#packages/contracts'
import { type FieldType, type Named, own } from '../graph.ts'
import { kindInWords } from './value-in-words.ts'

/*
 * The typed answer of an llm step. Any model may be asked for one, also one that knows no
 * schemas, so it is asked for in words and read from its text.
 */

const TYPE_WORDS: Record<FieldType, string> = {
  string: 'a string',
  number: 'a number',
  boolean: 'a boolean',
  'string[]': 'a list of strings',
  'number[]': 'a list of numbers',
}

/** Asks for a JSON object with these fields. */
export function answerRequest(returns: Named<FieldType>): string {
  const fields = Object.entries(returns).map(([name, type]) => `${name} (${TYPE_WORDS[type]})`)
  return (
    'Answer with only a JSON object, with nothing before or after it, and with exactly these ' +
    `fields: ${fields.join(', ')}.`
  )
}

/** The answer’s object, or each problem with it. */
export function parsedAnswer(
  answer: string,
  returns: Named<FieldType>,
): { data: Record<string, unknown> } | { problems: string[] } {
  const data = parseJson(unfenced(answer.trim()))
  if (data === undefined) return { problems: ['it was not JSON'] }
  if (!isRecord(data)) return { problems: [`it was ${kindOf(data)}, not a JSON object`] }

  const fields = data
  const problems = [
    ...Object.entries(returns).flatMap(([name, type]) => {
      if (!Object.hasOwn(fields, name)) return `it had no field ${name}`
      const value = fields[name]
      return fits(value, type) ? [] : `${name} was ${kindOf(value)}, not ${TYPE_WORDS[type]}`
    }),
    ...Object.keys(fields)
      .filter((name) => own(returns, name) === undefined)
      .map((name) => `it had the field ${name}, which was not asked for`),
  ]
  return problems.length > 0 ? { problems } : { data }
}

/** Models often put a code block around JSON. */
function unfenced(text: string): string {
  if (text.length < 6 || !text.startsWith('```') || !text.endsWith('```')) return text
  return text.slice(3, -3).replace(/^json/, '').trim()
}

function fits(value: unknown, type: FieldType): boolean {
  if (type === 'string[]' || type === 'number[]') {
    const each = type === 'string[]' ? 'string' : 'number'
    return Array.isArray(value) && value.every((item) => fits(item, each))
  }
  // JSON reads 1e999 as infinite.
  return type === 'number' ? Number.isFinite(value) : typeof value === type
}

function kindOf(value: unknown): string {
  return value === null ? 'null' : kindInWords(value)
}
