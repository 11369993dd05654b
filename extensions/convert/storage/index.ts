import { defineStorage, rows } from '#packages/store'
import type { Conversion } from '../engine/types/conversion.ts'

export const storage = defineStorage({
  id: 'convert',
  kind: 'extension',
  work: ['Convert'],
  cache: ['convert'],
  data: {
    convert_conversions: rows<Conversion>('at', 'state', 'run', 'ticket'),
  },
})
