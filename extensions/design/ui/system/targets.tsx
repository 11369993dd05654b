import { TARGET, TARGETS, type TargetId } from '#packages/parts/src/design/devices.ts'
import { Failed, Label, Pill, Press, Seg, usePress } from '#packages/ui'
import { useWho } from '../use-who.ts'
import { Brand } from './brand.tsx'
import type { SystemProps } from './pages.ts'

/** What the design is drawn for, which way it reads, and the brand that it follows. */
export function Targets({ design, open }: SystemProps) {
  const { targets, system } = design
  const { press, problem } = usePress()
  const { who, words } = useWho(design)
  const others = TARGETS.filter((id) => !targets.includes(id))
  const hasScreens = design.screens.length > 0
  return (
    <>
      <section>
        <Label>Drawn for</Label>
        <ul className="design-rows">
          {targets.map((id, n) => (
            <li key={id}>
              <Words id={id} />
              {n === 0 ? (
                <Pill tone="ok">Opens first</Pill>
              ) : (
                <Press
                  kind="quiet sm"
                  label="Open on it first"
                  onPress={() => open.post('target', { target: id })}
                />
              )}
              {targets.length > 1 && (
                <Press
                  kind="quiet sm"
                  label="Take it out"
                  onPress={() => open.post('targets', { remove: [id] })}
                />
              )}
            </li>
          ))}
        </ul>
      </section>
      {others.length > 0 && (
        <section>
          <Label>Not drawn for</Label>
          <ul className="design-rows">
            {others.map((id) => (
              <li key={id}>
                <Words id={id} />
                <Press
                  kind="sm"
                  label={hasScreens ? 'Draw every screen for it' : 'Add it'}
                  on={!design.drawing}
                  onPress={() => open.post('targets', { add: [id], who })}
                />
              </li>
            ))}
          </ul>
          {hasScreens && words && <p className="design-quiet">Who draws: {words}</p>}
        </section>
      )}
      <section>
        <Label>Reads</Label>
        <Seg
          label="Reads"
          value={system.direction}
          options={[
            { value: 'ltr', label: 'Left to right' },
            { value: 'rtl', label: 'Right to left' },
          ]}
          onChange={(direction) => press(() => open.post('direction', { direction }))}
        />
        <Failed problem={problem} />
      </section>
      <Brand design={design} open={open} />
    </>
  )
}

function Words({ id }: { id: TargetId }) {
  return (
    <span>
      {TARGET[id].name}
      <small>{TARGET[id].line}</small>
    </span>
  )
}
