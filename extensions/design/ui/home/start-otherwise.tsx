import { useState } from 'react'
import { count } from '#packages/contracts'
import {
  Btn,
  Failed,
  MARKS,
  Mark,
  Menu,
  Press,
  request,
  say,
  usePress,
  useRead,
} from '#packages/ui'
import type { Brand } from '../../engine/brands/brands.ts'
import { FigmaDialog } from '../pictures/figma-dialog.tsx'
import { changesDesign } from '../views.ts'

/** A design without words: an empty one, or one that follows a brand. */
export function StartOtherwise(props: {
  onMake(): Promise<unknown>
  make(body: object): Promise<unknown>
}) {
  const { view: kits = [] } = useRead<Brand[]>('/design/brands', changesDesign)
  const { press, busy, problem } = usePress()
  const [isBringing, setBringing] = useState(false)
  return (
    <>
      <Press kind="quiet sm" label="Start empty" onPress={props.onMake} />
      {kits.length > 0 && (
        <Menu
          label="Start from a brand"
          on={!busy}
          items={kits.map(({ name, colours, fonts, designs }) => ({
            label: name,
            line: [count(colours.length, 'colour'), ...fonts.slice(0, 2)].join(' · '),
            note: designs > 0 ? count(designs, 'design') : undefined,
            onClick: () => press(() => props.make({ brand: name, name })),
          }))}
        >
          Start from a brand
          <Mark mark={MARKS.DOWN} size={10} />
        </Menu>
      )}
      <Btn kind="quiet sm" onClick={() => setBringing(true)}>
        Start from Figma
      </Btn>
      <Press kind="quiet sm" label="Show all files" onPress={showAll} />
      {isBringing && <FigmaDialog onClose={() => setBringing(false)} />}
      <Failed problem={problem} />
    </>
  )
}

/** Where all designs lie. */
async function showAll() {
  const { said: line } = await request<{ said: string }>('POST', '/design/show')
  say({ line })
}
