import { Label, List, Logo } from '#packages/ui'
import { Few } from './few.tsx'
import { groupSources } from './group-sources.ts'
import { SourceLine } from './source-line.tsx'
import type { SpaceProps } from './space-whole.tsx'

/** What the space follows outside, by the service that it comes from. */
export function Sources(props: SpaceProps) {
  const { sources } = props.page
  return groupSources(sources).map(({ group, rows }) => (
    <section key={group.id} aria-label={group.name}>
      <Label aside={rows.length > 1 ? rows.length : undefined}>
        <span className="spaces-from">
          <Logo id={group.logo} size={13} />
          {group.name}
          {group.who && <small>{group.who}</small>}
          {!group.connected && <small>not connected</small>}
        </span>
      </Label>
      <Few all={rows}>
        {(few) => (
          <List label={group.name}>
            {few.map((source) => (
              <SourceLine key={source.id} source={source} {...props} />
            ))}
          </List>
        )}
      </Few>
    </section>
  ))
}
