import { defineEngine } from '#packages/engine'
import { routes } from './routes/routes.ts'
import { forgetHelpers } from './store/helpers-here.ts'

export const engine = defineEngine({ routes, reset: forgetHelpers })
