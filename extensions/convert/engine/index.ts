import { defineEngine } from '#packages/engine'
import { routes } from './routes/routes.ts'
import { start } from './start/start.ts'

export const engine = defineEngine({ start, routes })
