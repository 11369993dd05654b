import { defineStorage, rows } from '#packages/store'
import { projectListed, sessionListed } from '../engine/things.ts'
import type { CodeProject, CodeSession } from '../engine/types.ts'

export const storage = defineStorage({
  id: 'code',
  kind: 'extension',
  data: {
    code_projects: rows<CodeProject>('at', 'changedAt'),
    code_sessions: rows<CodeSession>('project', 'state', 'startedAt', 'at'),
  },
  cache: ['code'],
  things({ data }) {
    const projects = data.code_projects.all().filter(({ gone }) => !gone)
    const ids = new Set(projects.map(({ id }) => id))
    const sessions = data.code_sessions.all().filter(({ project }) => ids.has(project))
    return [...projects.map(projectListed), ...sessions.map(sessionListed)]
  },
})
