import type { Way } from '#packages/engine'
import { fieldsOf, nameOfField } from '../catalogue/fields.ts'
import type { ConnectCore } from '../types.ts'

type Environment = ConnectCore['env']

/** The key that the environment has for a service with these ways. */
export function environmentKey(ways: Way[], env: Environment) {
  return firstIn(
    ways.flatMap((way) => way.env ?? []),
    env,
  )
}

/** What the environment has for the ways’ fields, by name; the first way to have one counts. */
export function environmentFields(ways: Way[], env: Environment): Record<string, string> {
  const fields = new Map<string, string>()
  for (const way of ways) {
    for (const [index, step] of fieldsOf(way).entries()) {
      const name = nameOfField(step, index)
      const value = firstIn(step.env ?? [], env)
      if (value && !fields.has(name)) fields.set(name, value)
    }
  }
  return Object.fromEntries(fields)
}

/** The key with its fields, as a key check takes them; undefined without a key. */
export function environmentCredentials(ways: Way[], env: Environment) {
  const token = environmentKey(ways, env)
  return token ? { ...environmentFields(ways, env), token } : undefined
}

function firstIn(names: string[], env: Environment) {
  return names.map((name) => env[name]?.trim()).find(Boolean)
}
