import { isRecord } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { press } from '../../routes/press.ts'
import { changed, studio } from '../../state/studio.ts'
import { requestsOf } from '../records/lookups.ts'
import { resultAt } from '../records/ref-of-id.ts'
import type { MakingProject } from '../types/records.ts'
import { projectView } from '../views/project-view.ts'
import type { AskOf } from '../views/run-view.ts'

/** One project: what was made in it, its name, and what of it is kept. One that is gone is null. */
export function projectRoutes(door: Door) {
  door.get('/studio/make/:id', (c) => {
    const project = projectAt(c.req.param('id'))
    if (!project) return c.json(null)
    markSeen(project)
    return c.json(projectView(project, waitingAsks()))
  })

  door.put('/studio/make/:id', async (c) => {
    const id = c.req.param('id')
    const { name } = await bodyOf(c)
    if (projectAt(id) && typeof name === 'string') {
      await press('studio.project', { action: 'rename', project: id, name })
    }
    const project = projectAt(id)
    return c.json(project ? projectView(project) : null)
  })

  door.delete('/studio/make/:id', async (c) => {
    const id = c.req.param('id')
    if (projectAt(id)) await press('studio.project', { action: 'delete', project: id })
    return c.json(true)
  })

  door.post('/studio/make/:id/keep', async (c) => {
    const { ref, stash } = await bodyOf(c)
    const output = typeof ref === 'string' ? resultAt(c.req.param('id'), ref) : undefined
    if (!output) return c.json(null)
    const to = stash ? 'stash' : 'library'
    const { data } = await press('studio.keep', { results: [output.id], to })
    const items = isRecord(data) && Array.isArray(data.items) ? data.items : []
    return c.json({ item: items[0] ?? null })
  })
}

function projectAt(id: string): MakingProject | null {
  return studio().projects.get(id)
}

/** The window reads it at each change, so it is told only where there was something new. */
function markSeen(project: MakingProject) {
  const { e, projects } = studio()
  const isNew = requestsOf(project.id).some(({ finished = 0 }) => finished > project.seen)
  projects.put({ ...project, seen: e.store.now() })
  if (isNew) changed('make', project.id)
}

function waitingAsks(): AskOf {
  const asks = new Map(
    studio()
      .e.asks.waiting()
      .map((ask) => [ask.run, ask]),
  )
  return (run) => asks.get(run) ?? null
}
