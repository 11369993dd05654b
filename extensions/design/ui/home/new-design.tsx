import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { badInput } from '#packages/contracts'
import { Composer } from '#packages/parts/src/chat/index.ts'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { go, read, request, Seg } from '#packages/ui'
import type { DesignHome, DesignSummary } from '../../engine/types/views.ts'
import { place } from '../places.ts'
import { keepWho } from '../use-who.ts'
import { pathOf } from '../views.ts'
import { whoList, whoOf } from '../who-list.ts'
import { StartOtherwise } from './start-otherwise.tsx'
import { TargetPicks } from './target-picks.tsx'

const PICTURE = /\.(?:png|jpe?g|webp|gif)$/i

/** Where a design begins: what it is, who draws it, and for which targets. */
export function NewDesign({ home }: { home: DesignHome }) {
  const [kind, setKind] = useState<'react' | 'svg'>('react')
  const [targets, setTargets] = useState<TargetId[]>([])
  const make = useMake()
  const isSvg = kind === 'svg'
  const list = isSvg
    ? whoList(home.svgChoices, home.svgDrawnBy)
    : whoList(home.choices, home.drawnBy)

  async function begin(words: string, by: { model: string }, files: string[]) {
    const [picture] = files
    if (picture && (files.length > 1 || !PICTURE.test(picture))) {
      throw badInput('A design starts from one picture.', { fix: 'Take the other files out.' })
    }
    const who = whoOf(by)
    await make({
      request: words,
      who,
      ...(isSvg ? { kind } : { targets }),
      ...(picture && { from: 'picture', picture }),
    })
  }

  return (
    <>
      <Composer
        key={kind}
        label="Write to Design"
        placeholder={isSvg ? 'A logo, an icon, a small drawing…' : 'A shop for tea, with a cart…'}
        keep={`design new ${kind}`}
        files={!isSvg}
        models={list}
        onSend={begin}
      >
        {!isSvg && <TargetPicks targets={targets} onChange={setTargets} />}
      </Composer>
      <div className="design-ways">
        <Seg<'react' | 'svg'>
          label="What is drawn"
          value={kind}
          options={[
            { value: 'react', label: 'App or website' },
            { value: 'svg', label: 'SVG drawing' },
          ]}
          onChange={setKind}
        />
        <StartOtherwise onMake={() => make({ ...(isSvg ? { kind } : { targets }) })} make={make} />
      </div>
    </>
  )
}

/** Makes a design and opens it. It is read before, so that its field has the focus at once. */
function useMake() {
  const client = useQueryClient()
  return async (body: { who?: ReturnType<typeof whoOf>; [field: string]: unknown }) => {
    const design = await request<DesignSummary | null>('POST', '/design/projects', body)
    if (!design) return
    if (body.who) keepWho(design.id, body.who)
    const path = pathOf(design.id)
    const queryKey = ['view', path]
    await client.prefetchQuery({ queryKey, queryFn: () => read(path) })
    // It may change before it is on screen, where events reach it.
    void client.invalidateQueries({ queryKey, refetchType: 'none' })
    go(place(design.id))
  }
}
