import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { tessary } from '../engine/tessary.ts'
import { workDevices } from '../engine/view/work-devices.ts'

export const fn = defineFunction({
  name: 'tessary.read_devices',
  tier: 'tool',
  says: 'This device and your other work devices, with which are on now',
  input: z.object({}),
  effect: ['reads'],
  story: { doing: () => 'Looking at your devices', done: () => 'Looked at your devices' },
  run: async () => workDevices(tessary()),
})
