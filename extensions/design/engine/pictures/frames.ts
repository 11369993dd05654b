import type { PageSize } from '../types/rendering.ts'

export type FrameName = 'desktop' | 'tablet' | 'phone'

/** The sizes that a picture can be asked for by name. */
export const FRAME: Readonly<Record<FrameName, PageSize>> = {
  desktop: { w: 1440, h: 960 },
  tablet: { w: 834, h: 1112 },
  phone: { w: 390, h: 780, mobile: true },
}
