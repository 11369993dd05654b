import type { CompileContext, Entries, ObjectExpression } from '../context.ts'
import { report } from '../report.ts'
import { keyOf } from '../syntax.ts'

/** The properties of an object literal; undefined after reporting those that can’t be read. */
export function entries(context: CompileContext, object: ObjectExpression): Entries | undefined {
  const read: Entries = new Map()
  const before = context.problems.length
  for (const property of object.properties) {
    if (property.type === 'SpreadElement') {
      report(
        context,
        property,
        'Spreading with ... is not allowed: write each field out, as key: value',
      )
      continue
    }
    if (property.method || property.kind !== 'init') {
      report(context, property, 'A method in an object is not allowed: write key: value')
      continue
    }
    const key = property.computed ? undefined : keyOf(property.key)
    if (key === undefined) {
      const fix = 'write { title: … }'
      report(context, property.key, `A key is written as a plain name or a string: ${fix}`)
    } else if (read.has(key)) {
      report(context, property.key, `The key ${key} is written twice: keep one`)
    } else read.set(key, property)
  }
  return context.problems.length > before ? undefined : read
}
