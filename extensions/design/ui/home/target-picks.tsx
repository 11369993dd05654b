import { TARGET, TARGETS, type TargetId } from '#packages/parts/src/design/devices.ts'
import { Drop, MARKS, Mark, Toggle } from '#packages/ui'

/** What a design is drawn for; the words alone decide while none is picked. */
export function TargetPicks(props: { targets: TargetId[]; onChange(targets: TargetId[]): void }) {
  const { targets, onChange } = props
  const names = targets.map((id) => TARGET[id].name).join(', ')
  const words = names || 'By your words'
  return (
    <Drop
      label={`For: ${words}`}
      face={
        <>
          <span className="c-write-model">{words}</span>
          <Mark mark={MARKS.DOWN} size={10} />
        </>
      }
    >
      {() => (
        <div className="design-targets">
          {TARGETS.map((id) => (
            <Toggle
              key={id}
              label={TARGET[id].name}
              line={TARGET[id].line}
              on={targets.includes(id)}
              onChange={(on) =>
                onChange(on ? [...targets, id] : targets.filter((one) => one !== id))
              }
            />
          ))}
        </div>
      )}
    </Drop>
  )
}
