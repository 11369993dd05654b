import { withoutComments } from '#packages/contracts'

/** What a project’s drizzle.config says. */
export interface DrizzleConfig {
  /** Empty when it has none. */
  dialect: string
  /** Paths or patterns of the schema files, from the project. */
  schema: string[]
  /** The folder of its migrations. */
  out: string
  /** Where the database keeps which migrations it has. */
  table: string
  tableSchema: string
}

const QUOTED = /(["'`])((?:(?!\1).)*)\1/.source

/** Reads it as text: none of the project’s code runs. */
export function configOf(source: string): DrizzleConfig {
  const text = withoutComments(source, 'ts')
  const block = new RegExp(`${keyOf('migrations')}\\{([^{}]*)\\}`).exec(text)
  const [whole = '', migrations = ''] = block ?? []
  const [schema = ''] =
    new RegExp(`${keyOf('schema')}(?:\\[[^\\]]*\\]|${QUOTED})`).exec(text.replace(whole, '')) ?? []
  const dialect = textAt(text, 'dialect') ?? ''
  return {
    dialect: /^[\w-]+$/.test(dialect) ? dialect : '',
    schema: textsIn(schema.slice(schema.indexOf(':'))),
    out: textAt(text, 'out') ?? './drizzle',
    table: textAt(migrations, 'table') ?? '__drizzle_migrations',
    tableSchema: textAt(migrations, 'schema') ?? 'drizzle',
  }
}

/** The beginning of a field, whose name is in quotes in a JSON file. */
function keyOf(name: string) {
  return `\\b${name}["']?\\s*:\\s*`
}

function textAt(text: string, name: string): string | undefined {
  return new RegExp(keyOf(name) + QUOTED).exec(text)?.[2]
}

function textsIn(text: string): string[] {
  return [...text.matchAll(new RegExp(QUOTED, 'g'))].map(([, , value = '']) => value)
}
