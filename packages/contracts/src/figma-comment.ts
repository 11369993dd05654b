/** A comment on a Figma file, as the connector answers it and a design keeps it. */
export interface FigmaComment {
  id: string
  text: string
  by: string
  at: number
  resolved: boolean
  /** The node that it is pinned to. */
  node?: string
  /** Its point on the canvas. */
  x?: number
  y?: number
  /** Its point on the node, from the node’s corner. */
  dx?: number
  dy?: number
}
