import { useState } from 'react'
import { HomeLayout } from '#packages/parts/src/chat/index.ts'
import { Loaded } from '#packages/ui'
import type { CodeHome } from '../../engine/types.ts'
import { NewSession } from '../composer/new-session.tsx'
import { HelperCards } from '../helpers/helper-cards.tsx'
import { useHome } from '../views.ts'
import { AddProjects } from './add-projects.tsx'
import { ProjectCards } from './project-cards.tsx'

/** All projects, and where the next change begins. */
export function CodeHomePage() {
  return (
    <Loaded reading={useHome()} doing="Reading your projects">
      {(home) => <Home home={home} />}
    </Loaded>
  )
}

function Home({ home }: { home: CodeHome }) {
  const { projects, helpers } = home
  const [picked, setPicked] = useState<string>()
  const latest = projects.toSorted((a, b) => b.changedAt - a.changedAt)[0]
  const project = projects.find(({ id }) => id === picked) ?? latest
  const isReady = helpers.some(({ state }) => state === 'ready')
  const line = project
    ? undefined
    : 'Open one of your projects, and Claude Code or Codex works in it, on your own plan.'
  return (
    <HomeLayout
      title="What should change?"
      line={line}
      composer={
        project && isReady && <NewSession home={home} project={project} onProject={setPicked} />
      }
    >
      {!isReady && <HelperCards helpers={helpers} />}
      <AddProjects home={home} />
      {projects.length > 0 && <ProjectCards projects={projects} />}
      {isReady && <HelperCards helpers={helpers} />}
    </HomeLayout>
  )
}
