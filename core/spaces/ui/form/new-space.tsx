import { useState } from 'react'
import { Head, request, routeOf } from '#packages/ui'
import type { SpaceView } from '../../engine/types.ts'
import { drawSeeds, type SpaceFields, SpaceForm } from './space-form.tsx'

export function NewSpace({ go }: { go(route: string): void }) {
  const [first] = useState(() => ({ name: '', topic: '', seed: drawSeeds(1).join('') }))

  async function make(fields: SpaceFields) {
    const { id } = await request<SpaceView>('POST', '/spaces', fields)
    go(routeOf(id))
  }
  return (
    <>
      <Head title="New space" />
      <SpaceForm first={first} label="Make it" onSave={make} onCancel={() => go('')} />
    </>
  )
}
