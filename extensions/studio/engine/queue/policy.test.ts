import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { PowerReading, ProcessingPolicy, ProcessingSettings } from '../types/processing.ts'
import { policyFor } from './policy-for.ts'
import { parsePower } from './read-power.ts'

const SETTINGS: ProcessingSettings = {
  mode: 'quiet',
  heavyJobs: 3,
  lightJobs: 4,
  encoder: 'x264',
}
const COOL: PowerReading = {
  onBattery: false,
  lowPower: false,
  thermal: 'nominal',
  cpuSpeedLimit: null,
  idleSeconds: null,
  at: 0,
}

for (const [why, mode, power, limits] of [
  [
    'on battery the heavy lane waits',
    'quiet',
    { onBattery: true },
    { heavy: 0, light: 1, heldBy: 'battery' },
  ],
  [
    'Low Power Mode goes before the battery',
    'quiet',
    { onBattery: true, lowPower: true },
    { heavy: 0, heldBy: 'lowpower' },
  ],
  [
    'a warm Mac isn’t worked harder when idle',
    'quiet',
    { thermal: 'fair', idleSeconds: 200 },
    { heavy: 1, slowedBy: 'thermal', idleBoost: false },
  ],
  [
    'after three idle minutes more is done',
    'quiet',
    { idleSeconds: 180 },
    { heavy: 2, idleBoost: true },
  ],
  ['but not before', 'quiet', { idleSeconds: 179 }, { heavy: 1, idleBoost: false }],
  [
    'the balanced pace ignores the battery',
    'balanced',
    { onBattery: true },
    { heavy: 3, light: 4, qos: true },
  ],
  [
    'but not the heat',
    'balanced',
    { thermal: 'serious' },
    { heavy: 1, light: 2, slowedBy: 'thermal' },
  ],
  [
    'the fast pace ignores all',
    'fast',
    { thermal: 'critical' },
    { heavy: 3, light: 4, qos: false },
  ],
] satisfies [
  string,
  ProcessingSettings['mode'],
  Partial<PowerReading>,
  Partial<ProcessingPolicy>,
][]) {
  test(`${mode} pace: ${why}`, () => {
    const policy = policyFor({ ...SETTINGS, mode }, false, { ...COOL, ...power })
    assert.deepEqual({ ...policy, ...limits, user: 2 }, policy)
  })
}

const OUTPUT = {
  battery: "Now drawing from 'AC Power'\n -InternalBattery-0 (id=4653155)\t100%; charged",
  general:
    'Currently in use:\n standby              1\n lowpowermode         0\n sleep                1',
  thermal:
    'Note: No thermal warning level has been recorded\nNote: No performance warning level has been recorded\nNote: No CPU power status has been recorded',
  foundation: '{"t":0,"lp":false}\n',
  idle: '+-o IOHIDSystem  <class IOHIDSystem>\n    {\n      "HIDIdleTime" = 179400000000\n    }',
}

for (const [why, output, reading] of [
  ['a Mac at rest', {}, { thermal: 'nominal', idleSeconds: 179, onBattery: false }],
  ['nothing at all', { battery: '', general: '', thermal: '', foundation: '', idle: '' }, COOL],
  ['a battery', { battery: "Now drawing from 'Battery Power'" }, { onBattery: true }],
  ['Low Power Mode', { general: ' lowpowermode         1' }, { lowPower: true }],
  [
    'a slowed processor',
    { thermal: 'CPU_Speed_Limit \t= 80' },
    { thermal: 'fair', cpuSpeedLimit: 80 },
  ],
  ['a very slow one', { thermal: 'CPU_Speed_Limit \t= 60' }, { thermal: 'serious' }],
  ['a warning', { thermal: 'performance warning level set to 5' }, { thermal: 'critical' }],
] as const) {
  test(`the power’s programs tell of ${why}`, () => {
    const parsed = parsePower({ ...OUTPUT, ...output }, 0)
    assert.deepEqual({ ...parsed, ...reading }, parsed)
  })
}
