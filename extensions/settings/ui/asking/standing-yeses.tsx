import { Card, List, Loaded, MARKS, Mark, Press, Row, useRead, when } from '#packages/ui'
import type { GeneralPage } from '../../engine/types.ts'
import { changeGeneral } from '../general/change-general.ts'
import { changesPage } from '../page-views.ts'

const changesGeneral = changesPage('general')

/** What the person said yes to for good, each with the way back. */
export function StandingYeses() {
  const reading = useRead<GeneralPage>('/settings/general', changesGeneral)
  const forget = async () => reading.show(await changeGeneral({ wall: null }))
  return (
    <Card title="You said yes for good">
      <Loaded reading={reading} doing="Reading what you said">
        {({ wall }) =>
          wall ? (
            <List label="You said yes for good">
              <Row
                mark={<Mark mark={MARKS.LOCK} />}
                title="Commands may run without a wall"
                line="They reach all that you can reach on this computer."
                note={when(wall.at)}
                aside={<Press label="Ask again" kind="sm" onPress={forget} />}
              />
            </List>
          ) : (
            <p className="settings-quiet">
              Nothing. Commands without a wall around them are asked about, too.
            </p>
          )
        }
      </Loaded>
    </Card>
  )
}
