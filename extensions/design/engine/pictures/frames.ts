/** The sizes that a picture can be asked for by name. */
export const FRAME = {
  desktop: { w: 1440, h: 960, mobile: false },
  tablet: { w: 834, h: 1112, mobile: false },
  phone: { w: 390, h: 780, mobile: true },
} as const

export type FrameName = keyof typeof FRAME
