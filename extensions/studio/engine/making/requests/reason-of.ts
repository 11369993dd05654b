import type { ErrorObject } from 'ajv'
import { isRecord } from '#packages/contracts'
import { ruleText } from './schema-words.ts'

type Params = Record<string, unknown>

const REASONS: Readonly<Record<string, (path: string, params: Params) => string>> = {
  required: (path, { missingProperty }) => `${below(path, missingProperty)} is required`,
  additionalProperties: (path, { additionalProperty }) =>
    `${below(path, additionalProperty)} isn't allowed`,
  enum: (path, { allowedValues }) =>
    `${path} must be ${(allowedValues as unknown[]).map(json).join(', ')}`,
  const: (path, { allowedValue }) => `${path} must be ${json(allowedValue)}`,
  maximum: (path, { limit }) => `${path} must be at most ${limit}`,
  minimum: (path, { limit }) => `${path} must be at least ${limit}`,
  maxItems: (path, { limit }) => `${path} takes at most ${limit}`,
  minItems: (path, { limit }) => `${path} needs at least ${limit}`,
  maxLength: (path, { limit }) => `${path} must be at most ${limit} characters`,
  minLength: (path, { limit }) => `${path} must be at least ${limit} characters`,
  multipleOf: (path, { multipleOf }) => `${path} must be a multiple of ${multipleOf}`,
}

/** They only say that something within them failed. */
const OUTER = ['anyOf', 'oneOf', 'if']

/** Why a task doesn’t pass its schema, in words that name the field. */
export function reasonOf(task: Params, errors: readonly ErrorObject[]): string {
  const rules = Array.isArray(task.allOf) ? task.allOf : []
  const [place] = errors.flatMap(({ schemaPath }) => /^#\/allOf\/(\d+)/.exec(schemaPath)?.[1] ?? [])
  const rule = rules[Number(place)]
  if (isRecord(rule)) return ruleText(rule)

  const error = errors.find(({ keyword }) => !OUTER.includes(keyword)) ?? errors[0]
  if (!error) return 'the task isn’t valid'
  const { keyword, params, instancePath, message } = error
  const path = pathOf(instancePath)
  return REASONS[keyword]?.(path, params) ?? `${path || 'the task'} ${message}`
}

/** "/inputs/frameImages/0/image" is inputs.frameImages[0].image. */
function pathOf(pointer: string): string {
  return pointer
    .split('/')
    .slice(1)
    .map((part) => part.replaceAll('~1', '/').replaceAll('~0', '~'))
    .reduce((path, part) => (/^\d+$/.test(part) ? `${path}[${part}]` : below(path, part)), '')
}

function below(path: string, name: unknown): string {
  return path ? `${path}.${name}` : String(name)
}

function json(value: unknown): string {
  return JSON.stringify(value)
}
