import { Fragment } from 'react'
import { Dot, Label, List, Row } from '#packages/ui'
import type { LabelLine } from '../../engine/types.ts'
import { labelRoute } from '../places.ts'
import { LabelMenu } from './label-menu.tsx'

/** The labels that messages lie under; the open one with its sections. */
export function Labels(props: {
  labels: readonly LabelLine[]
  open?: string
  section?: string
  go(route: string): void
}) {
  const { labels, open, section, go } = props
  if (labels.length === 0) return
  return (
    <>
      <Label>Labels</Label>
      <List label="Labels">
        {labels.flatMap(({ label, count, fresh, sections }) => [
          <Row
            key={label}
            title={label}
            note={<Waiting count={count} fresh={fresh} />}
            on={label === open && !section}
            onClick={() => go(labelRoute(label))}
            aside={<LabelMenu label={label} labels={labels} isOpen={label === open} go={go} />}
          />,
          ...(label === open ? sections : []).map(({ name, count: waiting }) => (
            <Fragment key={`${label} ${name}`}>
              <div className="inbox-section">
                <Row
                  title={name}
                  count={waiting}
                  on={name === section}
                  onClick={() => go(labelRoute(label, name))}
                  aside={<LabelMenu label={label} section={name} labels={labels} isOpen go={go} />}
                />
              </div>
            </Fragment>
          )),
        ])}
      </List>
    </>
  )
}

function Waiting({ count, fresh }: { count: number; fresh: number }) {
  if (fresh === 0) return count
  return (
    <span className="inbox-state" title={`${fresh} not opened`}>
      <Dot tone="warn" />
      {count}
    </span>
  )
}
