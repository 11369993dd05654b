import { count, missing, present } from '#packages/contracts'
import type { DrawCard } from '../life/draw-order.ts'
import { renderComponent } from '../render/render-component.ts'
import { componentsOf } from '../scaffold/components.ts'
import { dirOf } from '../store/folders.ts'
import { targetOf } from '../store/references.ts'
import { systemIn } from './system-in.ts'

/** A design’s components, or one with its code and its examples. */
export async function componentIn(project: string, name?: string): Promise<DrawCard> {
  const { pr } = targetOf(project)
  const { components } = systemIn(pr)
  const open = `#/design/${pr.id}/system`
  if (!name) {
    const names = components.map((each) => each.name).join(', ')
    const summary = names
      ? `${count(components.length, 'component')}: ${names}`
      : `${pr.name} has no components yet`
    return { summary, made: [], open, data: components }
  }
  const component = components.find((each) => each.name.toLowerCase() === name.toLowerCase())
  if (!component) throw missing(`${pr.name} has no component called ${name}.`)
  const dir = dirOf(pr)
  const { source = '', cssText = '' } =
    componentsOf(dir).find((each) => each.name === component.name) ?? {}
  const { examples } = await renderComponent(dir, component.name)
  const { uses, screens } = component
  return {
    summary: `${component.name}: used in ${count(uses, 'place')} on ${count(screens.length, 'screen')}`,
    made: [],
    open: `${open}/component/${component.name}`,
    data: {
      ...component,
      code: [source, cssText].filter(Boolean),
      examples: examples.map(({ name, error }) => present({ name, error })),
    },
  }
}
