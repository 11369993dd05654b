import type { ModelLights } from '#packages/parts/src/threed/lights.ts'
import { notBuilt } from '../not-built.ts'

export const LIGHTS: ModelLights = {
  preset: 'studio',
  sun: 37,
  height: 45,
  strength: 1,
  ground: false,
  shadow: true,
}

/** Lights from outside: values clamped, and what is missing or no value as it was. */
export function lightsOf(input: unknown, before = LIGHTS): ModelLights {
  return notBuilt('lightsOf', input, before)
}
