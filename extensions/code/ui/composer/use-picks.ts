import { useState } from 'react'
import { type Problem, problemOf } from '#packages/contracts'
import { request, say } from '#packages/ui'
import type { GivenPicks, ProjectView } from '../../engine/types.ts'
import { useHomePart } from '../views.ts'

const NEEDS_PRESS = 409

/** Changes how helpers work in a project. Full is taken once in each, after the person has read what it means. */
export function usePicks(project: string, helper: string) {
  const showPart = useHomePart()
  const [full, setFull] = useState<Problem>()

  async function change(body: object, path = '') {
    const changed = await request<ProjectView>('PUT', `${projectPath(project)}${path}`, body)
    showPart(({ projects }) => ({
      projects: projects.map((one) => (one.id === changed.id ? changed : one)),
    }))
  }

  return {
    /** Why Full waits for a press. */
    full,
    leaveFull: () => setFull(undefined),
    async takeFull() {
      await change({ helper, mode: 'full', confirm: true }, '/picks')
      setFull(undefined)
    },
    /** Throws what was refused. */
    change: (picks: GivenPicks) => change({ helper, ...picks }, '/picks'),
    /** Answers whether it was taken; what was refused is told. */
    async pick(picks: GivenPicks): Promise<boolean> {
      try {
        await change({ helper, ...picks }, '/picks')
        return true
      } catch (error) {
        const problem = problemOf(error)
        if (picks.mode === 'full' && Reflect.get(Object(error), 'status') === NEEDS_PRESS) {
          setFull(problem)
        } else say({ line: problem.line })
        return false
      }
    },
    setHelper: (id: string) => change({ helper: id }),
  }
}

/** A project’s path on the door. */
export function projectPath(id: string): string {
  return `/code/projects/${encodeURIComponent(id)}`
}
