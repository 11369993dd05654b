import { Composer } from '#packages/parts/src/chat/index.ts'
import type { DrawScope } from '../../engine/types/drawing.ts'
import { useWho } from '../use-who.ts'
import type { SystemProps } from './pages.ts'

/** Has a part of the system changed by words, on every screen that uses it. */
export function SystemComposer(props: SystemProps & { scope: DrawScope; placeholder: string }) {
  const { design, open, scope, placeholder } = props
  const { id, on } = design
  const { models, who, pickFrom } = useWho(design)
  const keep = `design ${id} ${scope.kind} ${scope.target ?? ''}`
  return (
    <Composer
      label="Write to Design"
      placeholder={placeholder}
      keep={keep}
      files
      models={models}
      onPick={pickFrom(keep)}
      onSend={(request, _by, attached) =>
        open.post('change', { request, scope, who, on, attached })
      }
    />
  )
}
