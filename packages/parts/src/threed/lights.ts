export type LightPreset = 'studio' | 'soft' | 'sun' | 'night'

/** How a 3D model is lit, wherever it is shown. */
export interface ModelLights {
  preset: LightPreset
  /** Degrees round the model. */
  sun: number
  /** Degrees above the ground, 5 to 85. */
  height: number
  /** 0 to 2. */
  strength: number
  ground: boolean
  shadow: boolean
}
