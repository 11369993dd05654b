import { HomeLayout } from '#packages/parts/src/chat/index.ts'
import { Store } from '../store/store.tsx'
import { NewExtension } from './new-extension.tsx'

/** Where an extension of one’s own begins, and all that there are. */
export function HomePage() {
  return (
    <HomeLayout
      title="What do you need?"
      line="Say it, and watch an extension of your own grow. Or find one that is there."
      composer={<NewExtension />}
    >
      <Store />
    </HomeLayout>
  )
}
