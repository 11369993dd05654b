import { useState } from 'react'
import { count, present, problemOf } from '#packages/contracts'
import { Face } from '#packages/parts/src/message/index.ts'
import { Label, List, MARKS, Mark, Menu, type MenuItem, Row, Sure, say, when } from '#packages/ui'
import { momentWords } from '../moment-words.ts'
import { nameOf } from '../people/talks.ts'
import { placeOfTab } from '../places.ts'
import type { Group, Member, PressTessary } from '../views.ts'

interface MembersProps {
  group: Group
  press: PressTessary
  /** The person may change who is in it. */
  canChange: boolean
  go(route: string): void
}

export function Members(props: MembersProps) {
  const { members, asked = [] } = props.group
  return (
    <>
      <section>
        <Label aside={members.length}>In it</Label>
        <List label="In it">
          {members.map((member) => (
            <MemberRow key={member.handle} member={member} {...props} />
          ))}
        </List>
      </section>
      {asked.length > 0 && (
        <section>
          <Label>Asked in</Label>
          <List label="Asked in">
            {asked.map((friend) => (
              <Row
                key={friend.handle}
                title={nameOf(friend)}
                mark={<Face name={nameOf(friend)} pic={friend.pic} size={20} />}
                note={when(friend.at)}
              />
            ))}
          </List>
        </section>
      )}
    </>
  )
}

function MemberRow({ member, ...around }: MembersProps & { member: Member }) {
  const { group, press } = around
  const { handle, pic, on, you } = member
  const name = you ? 'You' : nameOf(member)
  const [sure, setSure] = useState<keyof typeof SURE>()
  const items = itemsFor(member, around, setSure)
  return (
    <>
      <Row
        title={name}
        line={aboutMember(member)}
        mark={
          <span className={on ? 'tessary-face on' : 'tessary-face'}>
            <Face name={name} pic={pic} size={20} />
          </span>
        }
        aside={
          items.length > 0 && (
            <Menu label={`More of ${name}`} items={items}>
              <Mark mark={MARKS.MORE} />
            </Menu>
          )
        }
      />
      {sure && (
        <Sure
          title={SURE[sure].title(name, group.name)}
          yes={SURE[sure].yes}
          onYes={() => press(['groups', group.id, 'members', handle, sure])}
          onClose={() => setSure(undefined)}
        >
          <p className="tessary-plain">{SURE[sure].line}</p>
        </Sure>
      )}
    </>
  )
}

/** What an admin does to a member for good, by its route. */
const SURE = {
  admin: {
    title: (name: string, group: string) => `Make ${name} an admin of ${group}?`,
    yes: 'Make them an admin',
    line: 'They can ask people in and take them out, you too. They stay an admin while they are in it.',
  },
  remove: {
    title: (name: string, group: string) => `Take ${name} out of ${group}?`,
    yes: 'Take them out',
    line: 'They get no more of what is said here. They keep what was said, and can be asked in again.',
  },
}

function aboutMember(member: Member): string {
  const { you, admin, made, devices, seen, on, vouched, clash, unverified, asked } = member
  const facts = [
    made ? 'Made it' : admin && 'Admin',
    asked && 'Asked to be friends',
    clash && `Another key than yours, vouched by @${clash}`,
    vouched && `Vouched by @${vouched}`,
    unverified && 'No device known yet',
    !you && devices > 0 && count(devices, 'device'),
    !you && !on && seen !== undefined && `seen ${momentWords(seen)}`,
  ]
  return facts.filter(Boolean).join(' · ')
}

function itemsFor(
  member: Member,
  { group, press, canChange, go }: MembersProps,
  askFirst: (act: keyof typeof SURE) => void,
) {
  const { handle, you, friend, asked, admin } = member
  if (you) return []
  const name = nameOf(member)
  function askToBeFriends() {
    press(['groups', group.id, 'members', handle, 'friend']).catch((error) =>
      say({ line: problemOf(error).line }),
    )
  }
  const items: MenuItem[] = []
  if (friend) {
    items.push({ label: `Write to ${name}`, onClick: () => go(placeOfTab(`friend:${handle}`)) })
  } else if (group.state === 'in') {
    items.push({
      label: 'Be friends',
      ...present({ off: asked ? 'Asked: they haven’t answered yet' : undefined }),
      onClick: askToBeFriends,
    })
  }
  if (canChange && !admin) {
    items.push({ label: 'Make them an admin…', onClick: () => askFirst('admin') })
  }
  if (canChange) {
    items.push({ label: 'Take them out…', bad: true, onClick: () => askFirst('remove') })
  }
  return items
}
