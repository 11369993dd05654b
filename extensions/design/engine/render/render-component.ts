import type { TargetId } from '#packages/parts/src/design/devices.ts'
import type { Theme } from '../types/rendering.ts'

export interface RenderedComponent {
  /** A whole page without scripts. */
  html: string
  examples: { name: string; error?: string }[]
  /** Why there are no examples at all. */
  error?: string
}

/** A component’s examples on one page. */
export async function renderComponent(
  _dir: string,
  _name: string,
  _theme: Theme = 'light',
  _target?: TargetId,
): Promise<RenderedComponent> {
  throw new Error('not here yet')
}
