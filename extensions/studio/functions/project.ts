import { z } from 'zod'
import { badInput, defineFunction } from '#packages/contracts'
import {
  askToDelete,
  listProjects,
  readProject,
  renameProject,
  startProject,
} from '../engine/making/work/projects.ts'

const DOING = {
  list: 'Looking at Studio’s projects',
  new: 'Starting a project',
  get: 'Reading a project',
  rename: 'Renaming a project',
  delete: 'Deleting a project',
}

export const fn = defineFunction({
  name: 'studio.project',
  tier: 'action',
  says: 'Studio’s projects, each with what models made for it: list, start, read, rename or delete them',
  input: z.object({
    action: z.enum(['list', 'new', 'get', 'rename', 'delete']).default('list'),
    project: z.string().optional().describe('its id'),
    name: z.string().optional(),
    words: z.string().optional().describe('list: all must stand in the name'),
  }),
  effect: ['reads', 'makes', 'changes', 'deletes'],
  asks: true,
  story: {
    doing: ({ action }) => DOING[action],
    done: (_, { summary }) => summary ?? 'Done',
  },
  run({ action, project, name, words }, ctx) {
    if (action === 'list') return listProjects(words)
    if (action === 'new') return startProject(name)
    if (!project) throw badInput('Say which project.')
    if (action === 'get') return readProject(project)
    return action === 'rename' ? renameProject(project, name) : askToDelete(project, ctx)
  },
})
