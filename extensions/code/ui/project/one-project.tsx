import { HomeLayout } from '#packages/parts/src/chat/index.ts'
import { Btn, Empty, go, Head, Loaded } from '#packages/ui'
import { NewSession } from '../composer/new-session.tsx'
import { HelperCards } from '../helpers/helper-cards.tsx'
import { HOME } from '../places.ts'
import { useHome } from '../views.ts'
import { ProjectMenu } from './project-menu.tsx'
import { SessionList } from './session-list.tsx'

/** A project: where a change of it begins, and what was done in it. */
export function OneProject({ id }: { id: string }) {
  return (
    <Loaded reading={useHome()} doing="Opening the project">
      {(home) => {
        const project = home.projects.find((one) => one.id === id)
        if (!project) {
          return (
            <Empty title="This project isn’t in Code.">
              <Btn onClick={() => go(HOME)}>See your projects</Btn>
            </Empty>
          )
        }
        const isReady = home.helpers.some(({ state }) => state === 'ready')
        return (
          <>
            <Head title={project.name}>
              <ProjectMenu project={project} editor={home.editor} />
            </Head>
            <HomeLayout
              title={`What should change in ${project.name}?`}
              line={project.path}
              composer={isReady && <NewSession home={home} project={project} />}
            >
              {!isReady && <HelperCards helpers={home.helpers} />}
              <SessionList project={project} />
            </HomeLayout>
          </>
        )
      }}
    </Loaded>
  )
}
