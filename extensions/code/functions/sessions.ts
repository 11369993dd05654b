import { z } from 'zod'
import { count, defineFunction } from '#packages/contracts'
import { projectOf } from '../engine/projects/projects.ts'
import { projectLink } from '../engine/things.ts'
import type { CodeProject, PastRow, SessionRow } from '../engine/types.ts'
import { recent, search, working } from '../engine/view/lists.ts'
import { projectOut } from '../engine/view/project-view.ts'

const input = z.object({
  project: z.string().optional().describe('its id, name or folder'),
  words: z.string().optional(),
  working: z.boolean().optional(),
  limit: z.number().int().min(1).max(100).optional(),
})

export const fn = defineFunction({
  name: 'code.sessions',
  tier: 'read',
  says: 'Coding sessions: the latest across projects, a project’s, what is working now, or the ones that mention some words',
  input,
  effect: ['reads'],
  story: {
    doing: ({ words }) =>
      words ? `Looking for “${words}” in coding sessions` : 'Looking at coding sessions',
    done: (_, { summary }) => summary ?? 'Looked',
  },
  async run(wanted) {
    const { limit = 40 } = wanted
    const project = wanted.project ? projectOf(wanted.project) : undefined
    const rows = (await rowsFor(wanted, project)).slice(0, limit)
    const atWork = rows.filter(
      (row) => 'state' in row && (row.state === 'working' || row.state === 'waiting'),
    ).length
    const sessions = rows.length > 0 ? count(rows.length, 'session') : 'No sessions'
    return {
      summary: atWork > 0 ? `${sessions}, ${atWork} at work` : sessions,
      open: project ? projectLink(project.id) : '#/code',
      data: rows,
    }
  },
})

async function rowsFor(
  { words, working: atWork, limit }: z.output<typeof input>,
  project: CodeProject | undefined,
): Promise<(SessionRow | PastRow)[]> {
  if (words?.trim()) return search(words, project?.id)
  if (atWork) return working()
  return project ? (await projectOut(project)).sessions : recent(limit)
}
