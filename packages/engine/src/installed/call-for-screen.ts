import { badInput } from '#packages/contracts'
import type { Engine } from '../types/engine.ts'
import { isOwn, permit } from './may-call.ts'

/** Calls a function for an extension’s screen, as its child makes its own calls. */
export function callForScreen(e: Engine, app: unknown, name: string, input: unknown) {
  const own = typeof app === 'string' && isOwn(e, app)
  const isOn = e.hooks.installed?.list().some(({ id, state }) => id === app && state === 'on')
  if (typeof app !== 'string' || !(own || isOn)) {
    throw badInput('Only an extension that is on can be the “app” of a call.')
  }
  return e.dispatch(name, input, { origin: 'app', app }, permit(e, app, { name, input }, own))
}
