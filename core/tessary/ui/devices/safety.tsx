import { Card, List, Row } from '#packages/ui'
import { momentWords } from '../moment-words.ts'
import { DEVICES } from '../places.ts'
import type { TessaryView } from '../views.ts'

/** What brings back a handle and its people when devices are gone. */
export function Safety({ view, go }: { view: TessaryView; go(route: string): void }) {
  const { recovery, backup } = view
  return (
    <Card title="If your devices are lost">
      <List label="If your devices are lost">
        <Row
          title="Recovery file"
          line={
            recovery?.older
              ? 'You have one, and an earlier one still works.'
              : recovery?.on
                ? 'You have one: it signs a new computer in.'
                : 'None yet. Without one, losing every device loses your handle.'
          }
          onClick={() => go(`${DEVICES}/recovery`)}
        />
        <Row
          title="Backups"
          line={
            backup.last
              ? `The last one was made ${momentWords(backup.last.at)}.`
              : 'None yet. A backup brings back your people and chats.'
          }
          onClick={() => go(`${DEVICES}/backups`)}
        />
      </List>
    </Card>
  )
}
