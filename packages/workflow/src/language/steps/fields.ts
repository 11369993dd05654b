import type { CompileContext, Property } from '../context.ts'
import { report } from '../report.ts'

const FIELD_NAME = /^[A-Za-z_][A-Za-z0-9_]*$/

/** Whether a field can be read as `(await name).field`; reports it when it can’t. */
export function isFieldName(context: CompileContext, name: string, { key }: Property): boolean {
  if (FIELD_NAME.test(name)) return true
  const plain = name.replace(/[^A-Za-z0-9_]+/g, '_').replace(/^(?=\d)/, '_')
  const fix = `write ${plain} instead of ${JSON.stringify(name)}`
  report(context, key, `A field's name is a plain name, read as (await name).${plain}: ${fix}`)
  return false
}
