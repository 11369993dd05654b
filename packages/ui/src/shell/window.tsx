import { Suspense } from 'react'
import { usePlace } from '../api/place.ts'
import { Screen } from './screen.tsx'

/** The whole window: its rail, and the screen of the place where the person is. */
export function Window() {
  const { id, route } = usePlace()
  return (
    <main>
      <Suspense>
        <Screen id={id || 'chat'} route={route} />
      </Suspense>
    </main>
  )
}
