export interface DesignComponent {
  name: string
  /** From the design’s folder. */
  file: string
  css?: string
  source: string
  /** Empty when it has no CSS file. */
  cssText: string
  /** The capitalised names that the file exports; its own when it exports none. */
  names: string[]
  props: ComponentProp[]
  examples: string[]
  /** The custom properties it uses, in order of first use. */
  tokens: string[]
}

export type ComponentProp =
  | { name: string; kind: 'choice'; options: string[] }
  | { name: string; kind: 'toggle' | 'number' | 'text' }

/** The shared components, by file name. */
export function componentsOf(_dir: string): DesignComponent[] {
  throw new Error('not here yet')
}
