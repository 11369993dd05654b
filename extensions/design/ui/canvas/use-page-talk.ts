import { go, say } from '#packages/ui'
import type { DesignDetail } from '../../engine/types/views.ts'
import type { PageMessage, PickedPart } from '../live/messages.ts'
import { place } from '../places.ts'
import { setShared } from '../shared.ts'

export type CommentPlace = Omit<Extract<PageMessage, { kind: 'comment' }>, 'kind'>

/** What Stage and Side know of the part that was picked on a screen. */
export const partKey = (design: string, screen: string) => `${design} ${screen} part`
export const layersKey = (design: string, screen: string) => `${design} ${screen} layers`

/** What is done about what a screen on the canvas tells. */
export function usePageTalk(props: {
  design: DesignDetail
  screen: string
  onComment(at: CommentPlace): void
  onPin(id: string): void
}) {
  const { design, screen, onComment, onPin } = props
  const here = place(design.id, 'canvas', screen)

  return (message: PageMessage) => {
    switch (message.kind) {
      case 'ready':
        return setShared(layersKey(design.id, screen), message.layers)
      case 'pick': {
        const { kind: _, ...part } = message
        setShared(partKey(design.id, screen), part satisfies PickedPart)
        return go(part.at ? `${here}#${part.at}` : here)
      }
      case 'comment': {
        const { kind: _, ...at } = message
        return onComment(at)
      }
      case 'pin':
        onPin(message.id)
        return go(here)
      case 'go': {
        const next = design.screens.find(({ id }) => id === message.screen)
        if (next) return go(place(design.id, 'canvas', next.id))
        return say({ line: `“${message.screen}” isn’t drawn yet.` })
      }
      case 'nowhere':
        return say({ line: `This link leads out of the design. Nothing was opened.` })
      case 'form':
        return say({ line: 'The form was sent to nobody: this is a design.' })
    }
  }
}
