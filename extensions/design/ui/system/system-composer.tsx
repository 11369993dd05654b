import { Composer } from '#packages/parts/src/chat/index.ts'
import type { DrawScope } from '../../engine/types/drawing.ts'
import { whoList, whoOf } from '../who-list.ts'
import type { SystemProps } from './pages.ts'

/** Has a part of the system changed by words, on every screen that uses it. */
export function SystemComposer(props: SystemProps & { scope: DrawScope; placeholder: string }) {
  const { design, open, scope, placeholder } = props
  const { id, choices, drawnBy, on } = design
  return (
    <Composer
      label="Write to Design"
      placeholder={placeholder}
      keep={`design ${id} ${scope.kind} ${scope.target ?? ''}`}
      files
      models={whoList(choices, drawnBy)}
      onSend={(request, by, attached) =>
        open.post('change', { request, scope, who: whoOf(by), on, attached })
      }
    />
  )
}
