import { go, Label, List, Row } from '#packages/ui'
import type { DesignDetail, ScreenView } from '../../engine/types/views.ts'
import { layersKey, partKey } from '../canvas/use-page-talk.ts'
import type { Layer, PickedPart } from '../live/messages.ts'
import { place } from '../places.ts'
import { useShared } from '../shared.ts'
import type { OpenDesign } from '../views.ts'
import { EditProp } from './edit-prop.tsx'
import { EditWords } from './edit-words.tsx'
import { PartColours } from './part-colours.tsx'

/** The picked part of a screen: its words, its props and its colours, to change at once. */
export function PartFacts(props: { design: DesignDetail; screen: ScreenView; open: OpenDesign }) {
  const { design, screen, open } = props
  const [part] = useShared<PickedPart>(partKey(design.id, screen.id))
  const [layers = []] = useShared<Layer[]>(layersKey(design.id, screen.id))
  const component = design.system.components.find(({ name }) => name === part?.component)
  const at = part?.at
  const edit = (body: object) => open.post('edit', { at, ...body })
  return (
    <>
      {part && (
        <section key={`${at} ${part.words}`}>
          <Label>{part.component ?? part.name ?? 'Picked'}</Label>
          {at ? (
            <div className="design-part">
              <EditWords words={part.words} onWords={(value) => edit({ field: 'words', value })} />
              {component?.props.map((prop) => (
                <EditProp
                  key={prop.name}
                  prop={prop}
                  value={part.props[prop.name]}
                  onValue={(value) => edit({ field: 'prop', prop: prop.name, value })}
                />
              ))}
            </div>
          ) : (
            <p className="design-quiet">
              It can’t be changed by hand: say below what should change.
            </p>
          )}
          {component && <PartColours design={design} names={component.tokens} open={open} />}
        </section>
      )}
      {layers.length > 0 && (
        <section>
          <Label>Parts</Label>
          <div className="design-layers">
            <List label="Parts">
              {layers.map(({ name, words, at: where, depth }, n) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: several may be the same
                <div key={`${n} ${where}`} style={{ paddingLeft: Math.min(depth, 5) * 10 }}>
                  <Row
                    title={name}
                    line={words || undefined}
                    on={where !== undefined && where === at}
                    onClick={
                      where
                        ? () => go(`${place(design.id, 'canvas', screen.id)}#${where}`)
                        : undefined
                    }
                  />
                </div>
              ))}
            </List>
          </div>
        </section>
      )}
      {!part && (
        <p className="design-quiet">
          Hold Cmd or Ctrl and press a part of the screen to change its words.
        </p>
      )}
    </>
  )
}
