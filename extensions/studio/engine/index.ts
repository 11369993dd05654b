import { defineEngine } from '#packages/engine'
import { makingHooks } from './making/making-hooks.ts'
import { routes } from './routes/routes.ts'
import { reset, start } from './start/start.ts'
import { hooks } from './state/hooks.ts'

Object.assign(hooks, makingHooks)

export const engine = defineEngine({ start, reset, routes })
