import { Composer, HomeLayout } from '#packages/parts/src/chat/index.ts'
import { go, Loaded, request, Screen, useRead } from '#packages/ui'
import type { RememberedPick } from '../../engine/models/picker.ts'
import { changesChats, changesSetup } from '../changes.ts'
import { placeOf } from '../places.ts'
import { CanUse } from './can-use.tsx'
import type { HomeView } from './home-view.ts'
import { Money } from './money.tsx'
import { RecentChats } from './recent-chats.tsx'

/** Where a chat begins. As long as nothing can answer, it offers to connect a model. */
export function ChatHome() {
  const models = useRead<RememberedPick>('/models/chat', changesSetup)
  const home = useRead<HomeView>('/home', (event) => changesChats(event) || changesSetup(event))

  async function begin(text: string, by: Picked, files: string[]) {
    const body = { text, ...by, files }
    const { chat } = await request<{ chat: { id: string } }>('POST', '/requests', body)
    go(placeOf(chat.id))
  }

  return (
    <Loaded reading={models} doing="Looking who can answer">
      {(list) =>
        list.pick.model ? (
          <HomeLayout
            title="What would you like done?"
            composer={
              <Composer
                label="Write to Chat"
                keep="chat"
                files
                onSend={begin}
                onPick={keepEffort}
              />
            }
          >
            <Loaded reading={home} doing="Reading your chats">
              {(view) => (
                <>
                  <CanUse all={view.canUse} />
                  <Money models={list} home={view} />
                  <RecentChats chats={view.recent} />
                </>
              )}
            </Loaded>
          </HomeLayout>
        ) : (
          <Screen id="settings" route="accounts/add/models" />
        )
      }
    </Loaded>
  )
}

interface Picked {
  model: string
  effort?: string
}

/** Remembers with how much thought a model was last picked. Nothing waits for it. */
function keepEffort({ model, effort }: Picked) {
  if (effort) request('PUT', '/models/chat/effort', { model, effort }).catch(() => {})
}
