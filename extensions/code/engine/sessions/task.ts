import { helperName } from '../assistants/models.ts'
import { code } from '../bound.ts'
import type { CodeSession } from '../types.ts'

/** Brings the session’s task in line with its state. */
export function syncTask(session: CodeSession): void {
  const { tasks } = code().e
  const task = tasks.get(session.task)
  if (task?.state !== 'working' && task?.state !== 'waiting') return
  const state = session.state === 'waiting' ? 'waiting' : 'working'
  const line = taskLine(session)
  if (task.state !== state || task.now !== line) tasks.update(task.id, { state, now: line })
}

export function workingLine({ helper, project }: Pick<CodeSession, 'helper' | 'project'>): string {
  return `${helperName(helper)} is working in ${projectName(project)}`
}

/** The id of a project that is gone. */
export function projectName(id: string): string {
  return code().projects.get(id)?.name ?? id
}

function taskLine(session: CodeSession): string {
  if (session.state === 'waiting') return `${helperName(session.helper)} asks you first`
  return session.stopping ? 'Stopping after this step' : workingLine(session)
}
