import { z } from 'zod'
import { allows } from '#packages/agent'
import type { FunctionDef } from '#packages/contracts'
import { mayCall } from '#packages/engine'
import { apps } from '../bound.ts'
import { installedHere } from './extensions-here.ts'

/**
 * Reads and actions by name, by owner ("design.*") or all ("*"), as an agent’s loop holds them. An
 * extension from somebody else is told only of those that it may call.
 */
export function functionsFor(names: string[], caller?: string) {
  const { e } = apps()
  const isStranger = caller !== undefined && installedHere(caller) !== undefined
  return e.registry
    .list({ tier: ['read', 'action'] })
    .filter(({ name }) => allows(names, name))
    .filter(({ name }) => !isStranger || mayCall(e, caller, name) !== 'no')
    .map((fn) => {
      const { name, app, tier, says, effect } = fn
      return { name, app, tier, says, effect, input: inputOf(fn) }
    })
}

/** As JSON Schema; null when it has no such form. */
function inputOf({ input }: FunctionDef) {
  try {
    return z.toJSONSchema(input, { io: 'input', unrepresentable: 'any' })
  } catch {
    return null
  }
}
