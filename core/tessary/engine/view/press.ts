import { bodyOf, type Door } from '#packages/engine'
import type { FeatureState } from '../types/feature-state.ts'

export type Body = Record<string, unknown>

/**
 * Adds presses of the window, which change something and are answered with the whole view.
 *
 *     const press = presses(door, n)
 *     press('/tessary/pair/paste', (body) => pastePairing(n, textIn(body, 'link')))
 *     press('/tessary/groups/:id/rename', (body, param) => renameGroup(n, param('id'), textIn(body, 'name')))
 */
export function presses(door: Door, n: FeatureState) {
  return (
    path: string,
    work: (body: Body, param: (name: string) => string) => Promise<void> | void,
  ) => {
    door.post(path, async (c) => {
      await work(await bodyOf(c), (name) => c.req.param(name) ?? '')
      return c.json(n.on.view())
    })
  }
}

/** A text that a request holds; empty when it holds none there. */
export function textIn(body: Body, name: string): string {
  const value = body[name]
  return typeof value === 'string' ? value : ''
}
