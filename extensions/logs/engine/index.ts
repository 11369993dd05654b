import { defineEngine } from '#packages/engine'
import { logs } from './bound.ts'
import { routes } from './routes.ts'

export const engine = defineEngine({ routes, reset: () => logs().agains.clear() })
