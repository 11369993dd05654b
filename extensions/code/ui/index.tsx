import './code.css'
import type { OwnScreenProps } from '#packages/ui'
import { CodeHomePage } from './home/code-home.tsx'
import { openAt } from './places.ts'
import { OneProject } from './project/one-project.tsx'
import { OpenSession } from './session/open-session.tsx'

export { CodeShelf as Shelf } from './shelf/code-shelf.tsx'
export { CodeSide as Side } from './side/code-side.tsx'

/** All projects, one project ("shop"), or a session in it ("shop/session/1"). */
export default function Code({ route }: OwnScreenProps) {
  const { project, session } = openAt(route)
  if (project && session) return <OpenSession key={session} project={project} id={session} />
  return project ? <OneProject key={project} id={project} /> : <CodeHomePage />
}
