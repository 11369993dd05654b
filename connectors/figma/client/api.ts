/** https://developers.figma.com/docs/rest-api/ */
export const API = 'https://api.figma.com'

/** What is read of Figma’s answers. */

export interface FigmaUser {
  handle?: string
  email?: string
}

export interface FigmaBox {
  x: number
  y: number
  width: number
  height: number
}

export interface FigmaNode {
  id: string
  name: string
  type: string
  visible?: boolean
  absoluteBoundingBox?: FigmaBox | null
  children?: FigmaNode[]
}

export interface FigmaFile {
  name: string
  lastModified: string
  document: FigmaNode
}

export interface RawComment {
  id: string
  message: string
  created_at: string
  resolved_at?: string | null
  /** Set on replies alone. */
  parent_id?: string
  user?: FigmaUser
  /** Where it is pinned: to a point of the canvas, or of a node. */
  client_meta?: {
    x?: number
    y?: number
    node_id?: string
    node_offset?: { x: number; y: number }
  } | null
}
