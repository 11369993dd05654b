import { missing } from '#packages/contracts'
import { componentsOf } from '../scaffold/components.ts'
import { dirOf } from '../store/folders.ts'
import { targetOf } from '../store/references.ts'
import type { DrawScope } from '../types/drawing.ts'
import type { Theme } from '../types/rendering.ts'

/** What a change may touch, from what it names: "<design>/colours", "<design>/<screen>" … */
export function scopeOf(reference: string, theme?: Theme): { project: string; scope: DrawScope } {
  const { pr, screen, component, colours, content } = targetOf(reference)
  const project = pr.id
  if (colours) {
    return { project, scope: { kind: 'colours', ...(theme === 'dark' && { theme }) } }
  }
  if (content) return { project, scope: { kind: 'content' } }
  if (component) {
    const isThere = componentsOf(dirOf(pr)).some(({ name }) => name === component)
    const line = `${pr.name} has no component called ${component}.`
    if (!isThere) throw missing(line, 'Ask for the design’s components first (design.component).')
    return { project, scope: { kind: 'component', target: component } }
  }
  if (screen) return { project, scope: { kind: 'screen', target: screen.screen } }
  return { project, scope: { kind: 'project' } }
}
