import type { TargetId } from '#packages/parts/src/design/devices.ts'

/** What “Build it” offers, as GET /design/projects/:id/build answers. */
export interface BuildSheet {
  ready: boolean
  why?: string
  targets: { id: TargetId; name: string; native: boolean }[]
  screens: { id: string; name: string; targets: TargetId[] }[]
  projects: { id: string; name: string }[]
  /** "here", or a Code project’s id. */
  in: string
  helpers: { id: string; name: string; ready: boolean }[]
  helper: string | null
  /** The packages aren’t there yet. */
  install: boolean
  about?: string
  last?: string
  code?: { project: string; name: string }
}

export interface Brief {
  text: string
  pictures: {
    n: number
    name: string
    target: TargetId
    part?: string | number
    src: string
    attached: boolean
  }[]
}
