import { type EngineEvent, TessaryError } from '#packages/contracts'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { type Reading, request, useRead } from '#packages/ui'
import type { Thread } from '../engine/types/thread.ts'
import type { DesignDetail, DesignHome } from '../engine/types/views.ts'
import { useShared } from './shared.ts'

export const changesDesign = (event: EngineEvent) => event.kind === 'app' && event.app === 'design'

/** The designs, and who can draw. */
export function useHome(): Reading<DesignHome> {
  return useRead<DesignHome>('/design/home', changesDesign)
}

/** The parts of a path on the door, such as those of a design: `pathOf(id, 'undo')`. */
export function pathOf(id: string, ...parts: string[]): string {
  return ['/design/projects', ...[id, ...parts].map(encodeURIComponent)].join('/')
}

export type OpenDesign = Reading<DesignDetail | null> & {
  /** Presses one of the design’s routes, and shows the design as it then is. */
  post(parts: string | string[], body?: object): Promise<DesignDetail>
  /** Shows it on another target. */
  setOn(target: TargetId): void
}

/** A design with all it shows, on the target that the person looks at; null when it is gone. */
export function useDesign(id: string): OpenDesign {
  const [on, setOn] = useShared<TargetId>(`${id} on`)
  const query = on ? `?${new URLSearchParams({ target: on })}` : ''
  const reading = useRead<DesignDetail | null>(`${pathOf(id)}${query}`, changesOf(id))
  return {
    ...reading,
    setOn,
    async post(parts, body = {}) {
      const path = pathOf(id, ...[parts].flat())
      const view = await request<DesignDetail | null>('POST', `${path}${query}`, body)
      reading.show(view)
      if (!view) throw new TessaryError('That design isn’t here any more.')
      return view
    },
  }
}

/** What was asked, done, checked and said. */
export function useThread(id: string): Reading<Thread | null> {
  return useRead<Thread | null>(pathOf(id, 'thread'), changesOf(id))
}

function changesOf(id: string) {
  return (event: EngineEvent) => changesDesign(event) && (!('id' in event) || event.id === id)
}
