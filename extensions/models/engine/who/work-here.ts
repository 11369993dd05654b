import type { RoleDefault } from '#packages/models'
import { models } from '../bound.ts'

/** Who does each kind of work. An app that has no function yet has no work to give. */
export function workHere(): RoleDefault[] {
  const { core, e } = models()
  return core.who.defaults().filter(({ app }) => app === '*' || e.registry.list({ app }).length > 0)
}
