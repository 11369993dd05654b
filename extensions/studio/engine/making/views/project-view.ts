import { notBuilt } from '../../state/not-built.ts'
import type { MakingProject } from '../types/records.ts'
import type { ProjectCard, ProjectView, ResultGroup } from '../types/views.ts'
import type { AskOf } from './run-view.ts'

/** The newest version of each request, with the older ones folded under it. */
export function projectView(project: MakingProject, askOf: AskOf = () => null): ProjectView {
  return notBuilt('showing projects', project, askOf)
}

/** All projects, the one changed last first. Each table is read once. */
export function projectCards(): ProjectCard[] {
  return notBuilt('showing projects')
}

/** Every project’s results. */
export function allResults(): ResultGroup[] {
  return notBuilt('showing results')
}
