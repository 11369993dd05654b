import { Btn, Empty, Loaded } from '#packages/ui'
import { lastList } from '../last-list.ts'
import { useItem } from '../use-item.ts'
import { ItemOpened } from './item-opened.tsx'

/** One message, or what another workspace put here. */
export function OpenItem({ id, go }: { id: string; go(route: string): void }) {
  const reading = useItem(id)
  return (
    <Loaded reading={reading} doing="Opening the message">
      {(view) =>
        view ? (
          <ItemOpened id={id} view={view} reading={reading} go={go} />
        ) : (
          <Empty title="This message isn’t here any more.">
            <Btn onClick={() => go(lastList())}>Go back to the list</Btn>
          </Empty>
        )
      }
    </Loaded>
  )
}
