import { defineReaders } from '#packages/engine'
import { calendar } from './calendar.ts'
import { gmail } from './gmail.ts'

export const reader = defineReaders({ gmail, calendar })
