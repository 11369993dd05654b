import { HomeLayout } from '#packages/parts/src/chat/index.ts'
import { Loaded } from '#packages/ui'
import type { DesignHome } from '../../engine/types/views.ts'
import { useHome } from '../views.ts'
import { DesignCards } from './design-cards.tsx'
import { NewDesign } from './new-design.tsx'
import { RecentScreens } from './recent-screens.tsx'

/** All designs, and where the next one begins. */
export function DesignHomePage() {
  return (
    <Loaded reading={useHome()} doing="Reading your designs">
      {(home) => <Home home={home} />}
    </Loaded>
  )
}

function Home({ home }: { home: DesignHome }) {
  const { projects, recent } = home
  return (
    <HomeLayout
      title="What should it look like?"
      line="Say what it is for, and its screens are drawn as real pages."
      composer={<NewDesign home={home} />}
    >
      <DesignCards designs={projects} />
      <RecentScreens screens={recent} />
    </HomeLayout>
  )
}
