import { messageOf } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import { design } from '../store/design.ts'
import { patch } from '../store/projects.ts'
import { codeSession } from './code-session.ts'
import { handOff } from './hand-off.ts'

/**
 * Hands designs on as soon as Code’s look has ended with a place to build in. Called once, when
 * Design starts; answers what ends the watching.
 */
export function watchCode(e: Engine): () => void {
  endCutHandOffs()
  /** By design under way: whether its session changed again meanwhile. */
  const checks = new Map<string, boolean>()

  async function check(id: string): Promise<void> {
    if (checks.has(id)) {
      checks.set(id, true)
      return
    }
    checks.set(id, false)
    try {
      await followLook(id)
    } catch (error) {
      e.log('design: Build it didn’t hear from Code', messageOf(error))
    }
    const isOld = checks.get(id)
    checks.delete(id)
    if (isOld) await check(id)
  }

  return e.events.subscribe(({ events }) => {
    const changed = events.flatMap((event) =>
      event.kind === 'app' && event.app === 'code' && event.id ? [event.id] : [],
    )
    if (changed.length === 0) return
    const looking = designsThat('looking')
    for (const session of changed) {
      const project = looking.find(({ build }) => build?.look === session)
      if (project) void check(project.id)
    }
  })
}

async function followLook(id: string) {
  const build = design().projects.get(id)?.build
  if (build?.state !== 'looking' || !build.look) return
  const session = await codeSession(build.look)
  if (session.state) await handOff({ id }, session)
}

/** A restart between a look and its building leaves a build that nobody works on. */
function endCutHandOffs() {
  for (const { id, build } of designsThat('building')) {
    if (!build || build.in) continue
    const line = 'The Tessary closed before Code began to build.'
    patch(id, { build: { ...build, state: 'failed', line } })
  }
}

/** Newest first. Asked at every step of Code’s, so only these rows are read. */
function designsThat(state: 'looking' | 'building') {
  return design()
    .projects.all("json_extract(json, '$.build.state') = ?", [state])
    .filter(({ deleted }) => !deleted)
    .sort((a, b) => b.at - a.at)
}
