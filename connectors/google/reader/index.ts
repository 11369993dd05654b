import { defineReaders } from '#packages/engine'
import { gmail } from './gmail.ts'

export const reader = defineReaders({ gmail })
