import { useMemo } from 'react'
import { Empty, Head, Loaded, Menu, Seg } from '#packages/ui'
import type { OrganizeList } from '../../engine/types.ts'
import { NothingYet } from '../nothing-yet.tsx'
import { labelRoute, NEW, pathWith } from '../places.ts'
import { usePages } from '../use-pages.ts'
import { Rows } from './rows.tsx'
import { eachOnce, rowOf } from './shown-row.ts'

interface ListProps {
  /** The service that its messages come from. */
  origin?: string
  label?: string
  section?: string
  go(route: string): void
}

/** New, or what lies under a label: one row a conversation, the newest first. */
export function NewList(props: ListProps) {
  const { origin, label, section } = props
  const path = pathWith('/inbox/organize/new', { origin, label, section })
  const { reading, more } = usePages<OrganizeList>(path)
  return (
    <Loaded reading={reading} doing="Reading your messages">
      {(pages) => <ListOf {...props} pages={pages} more={more} />}
    </Loaded>
  )
}

function ListOf(props: ListProps & { pages: readonly OrganizeList[]; more(): void }) {
  const { pages, more, origin, label, section, go } = props
  const [first] = pages
  const rows = useMemo(() => eachOnce(pages.flatMap((page) => page.rows.map(rowOf))), [pages])
  if (!first) return
  const { fresh, total, origins, labels, looking } = first
  const sections = labels.find((line) => line.label === label)?.sections ?? []
  const title = label ?? 'New'
  return (
    <div className="inbox-page">
      <Head title={section ? `${title}, ${section}` : title}>
        {total > 0 && `${total} waiting${fresh > 0 ? `, ${fresh} not opened` : ''}`}
        {!label && (origins.length > 1 || origin) && (
          <Menu
            label={origins.find(({ id }) => id === origin)?.name ?? 'All services'}
            items={[
              { label: 'All services', on: !origin, onClick: () => go(NEW) },
              ...origins.map(({ id, name, count, fresh: unopened }) => ({
                label: name,
                line: unopened > 0 ? `${unopened} not opened` : undefined,
                note: String(count),
                on: id === origin,
                onClick: () => go(`${NEW}/${id}`),
              })),
            ]}
          />
        )}
      </Head>
      {label && sections.length > 0 && (
        <Seg
          label="Section"
          value={section ?? ''}
          options={[
            { value: '', label: 'All' },
            ...sections.map(({ name, count }) => ({ value: name, label: `${name} ${count}` })),
          ]}
          onChange={(name) => go(labelRoute(label, name || undefined))}
        />
      )}
      {rows.length > 0 ? (
        <Rows label={title} rows={rows} left={pages.at(-1)?.left} more={more} />
      ) : (
        <NothingNew label={label} looking={looking} />
      )}
    </div>
  )
}

function NothingNew({ label, looking }: { label?: string; looking: boolean }) {
  if (label) return <Empty title={`Nothing waits under “${label}”.`} />
  return (
    <NothingYet>
      <Empty title={looking ? 'Looking through your accounts…' : 'Nothing waits for you.'} />
    </NothingYet>
  )
}
