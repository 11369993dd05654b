import { Empty, Head, Label, List, Loaded } from '#packages/ui'
import { HomeRow } from './home-row.tsx'
import { NewHome } from './new-home.tsx'
import { OpenHome } from './open-home.tsx'
import { useHomes } from './use-homes.ts'

/** Settings › Homes: separate ones on this computer, each with its own accounts and work. */
export function Homes() {
  const reading = useHomes()
  return (
    <>
      <Head title="Homes">
        <NewHome />
      </Head>
      <Loaded reading={reading} doing="Looking for your homes">
        {({ open, homes, sizes }) => {
          const here = homes.find(({ id }) => id === open)
          const others = homes.filter((home) => home !== here)
          if (!here) return <Empty title="Homes are changed in their own window." />
          return (
            <div className="settings-page">
              <OpenHome
                key={here.id}
                home={here}
                bytes={sizes?.[here.id]}
                onChange={reading.again}
              />
              <section>
                <Label>Others on this computer</Label>
                {others.length === 0 && (
                  <p className="settings-quiet">
                    None yet. Each has its own accounts, chats and work, and knows nothing of the
                    others.
                  </p>
                )}
                <List label="Others on this computer">
                  {others.map((home) => (
                    <HomeRow
                      key={home.id}
                      home={home}
                      bytes={sizes?.[home.id]}
                      onChange={reading.again}
                    />
                  ))}
                </List>
              </section>
            </div>
          )
        }}
      </Loaded>
    </>
  )
}
