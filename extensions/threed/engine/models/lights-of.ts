import { isRecord } from '#packages/contracts'
import type { LightPreset, ModelLights } from '#packages/parts/src/threed/lights.ts'

export const LIGHTS: ModelLights = {
  preset: 'studio',
  sun: 37,
  height: 45,
  strength: 1,
  ground: false,
  shadow: true,
}

const PRESETS: readonly unknown[] = ['studio', 'soft', 'sun', 'night'] satisfies LightPreset[]

/** Lights from outside: values clamped, and what is missing or no value as it was. */
export function lightsOf(input: unknown, before = LIGHTS): ModelLights {
  const { preset, sun, height, strength, ground, shadow } = isRecord(input) ? input : {}
  const turned = within(sun, -720, 720)
  return {
    preset: PRESETS.includes(preset) ? (preset as LightPreset) : before.preset,
    sun: turned === undefined ? before.sun : Math.round(((turned % 360) + 360) % 360),
    height: Math.round(within(height, 5, 85) ?? before.height),
    strength: Math.round((within(strength, 0, 2) ?? before.strength) * 100) / 100,
    ground: typeof ground === 'boolean' ? ground : before.ground,
    shadow: typeof shadow === 'boolean' ? shadow : before.shadow,
  }
}

function within(value: unknown, least: number, most: number): number | undefined {
  if (typeof value !== 'number' || !Number.isFinite(value)) return undefined
  return Math.min(most, Math.max(least, value))
}
