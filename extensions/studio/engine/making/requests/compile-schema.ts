import { createRequire } from 'node:module'
import type { ErrorObject } from 'ajv'

/** What is wrong with a value; nothing when it fits. */
export type SchemaCheck = (value: unknown) => ErrorObject[]

const load = createRequire(import.meta.url)

/** The check of a JSON Schema of 2020-12. Throws when it can’t be compiled. */
export function compileSchema(schema: object): SchemaCheck {
  // Loading it takes a tenth of a second, which no start should wait for.
  const { Ajv2020 } = load('ajv/dist/2020.js') as typeof import('ajv/dist/2020.js')
  const { default: addFormats } = load('ajv-formats') as typeof import('ajv-formats')
  const ajv = new Ajv2020({
    allErrors: true,
    strict: false,
    logger: false,
    // Checking the schema too takes longer than all the rest, and nothing else runs meanwhile.
    validateSchema: false,
  })
  addFormats.default(ajv)
  const fits = ajv.compile(schema)
  return (value) => (fits(value) ? [] : [...(fits.errors ?? [])])
}
