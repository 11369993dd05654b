import type { Way } from '#packages/engine'
import { fieldsOf, nameOfField } from '../catalogue/fields.ts'
import type { ConnectCore } from '../types.ts'
import { type Asked, begin, orUnfinished, refuse } from './begin-and-end.ts'
import { connectAccount } from './connect-account.ts'

/** Takes a pasted key for checking. It is asked about, and kept, in the background. */
export function pasteKey(core: ConnectCore, asked: Asked, { way, values }: Pasted) {
  const signIn = begin(core, asked, 'token')
  const key: Record<string, string> = {}
  for (const [index, step] of fieldsOf(way).entries()) {
    const value = valueAt(values, index)
    if (value || !step.optional) key[nameOfField(step, index)] = value
  }
  // A service without a key check would take it.
  if (!Object.values(key).some(Boolean)) return refuse(core, signIn)
  const connect = () => connectAccount(core, signIn, { key, via: 'token' })
  core.background(orUnfinished(core, signIn, connect))
}

/** Whether each value has the form that its field asks for. */
export function looksRight({ way, values }: Pasted) {
  return fieldsOf(way).every(({ optional, starts = '' }, index) => {
    const value = valueAt(values, index)
    return value ? value.startsWith(starts) : optional
  })
}

interface Pasted {
  way: Way
  /** By position, as the way’s fields. */
  values: string[]
}

function valueAt(values: string[], index: number) {
  return values[index]?.trim() ?? ''
}
