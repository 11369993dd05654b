import { defineEngine } from '#packages/engine'

export const engine = defineEngine({})
