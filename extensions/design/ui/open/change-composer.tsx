import { useState } from 'react'
import { Composer } from '#packages/parts/src/chat/index.ts'
import { MARKS, Mark, Menu } from '#packages/ui'
import type { DesignDetail, ScreenView } from '../../engine/types/views.ts'
import { useWho } from '../use-who.ts'
import type { OpenDesign } from '../views.ts'

const MOST_OPTIONS = 4

/** Where a design is changed by words: all of it, or the picked screen. */
export function ChangeComposer(props: {
  design: DesignDetail
  screen?: ScreenView
  open: OpenDesign
}) {
  const { design, screen, open } = props
  const [isWhole, setWhole] = useState(screen === undefined)
  const [options, setOptions] = useState(1)
  const { id, name, on, screens } = design
  const { models, who, pickFrom } = useWho(design)
  const keep = `design ${id} ${screen?.id ?? ''}`
  const about = screen && !isWhole ? screen : undefined

  async function send(request: string, _by: unknown, files: string[]) {
    const scope = about ? { kind: 'screen', target: about.id } : { kind: 'project' }
    await open.post('change', { request, scope, who, on, attached: files, options })
    setOptions(1)
  }

  return (
    <Composer
      label="Write to Design"
      placeholder={
        screens.length === 0
          ? 'What is the first screen?'
          : `What should change ${about ? `on ${about.name}` : `in ${name}`}?`
      }
      keep={keep}
      files
      models={models}
      onPick={pickFrom(keep)}
      onSend={send}
    >
      {screen && (
        <Menu
          label={`Changes: ${about?.name ?? 'the whole design'}`}
          items={[
            {
              label: screen.name,
              line: 'This screen alone',
              on: !isWhole,
              onClick: () => setWhole(false),
            },
            {
              label: 'The whole design',
              line: 'All screens, and what they share',
              on: isWhole,
              onClick: () => setWhole(true),
            },
          ]}
        >
          <span className="c-write-model">{about?.name ?? 'The whole design'}</span>
          <Mark mark={MARKS.DOWN} size={10} />
        </Menu>
      )}
      {screens.length > 0 && (
        <Menu
          label={`Options: ${options}`}
          items={Array.from({ length: MOST_OPTIONS }, (_, n) => ({
            label: n === 0 ? 'One answer' : `${n + 1} options`,
            line: n === 0 ? 'It is changed at once' : 'Side by side, and you pick one',
            on: options === n + 1,
            onClick: () => setOptions(n + 1),
          }))}
        >
          {options === 1 ? 'One answer' : `${options} options`}
          <Mark mark={MARKS.DOWN} size={10} />
        </Menu>
      )}
    </Composer>
  )
}
