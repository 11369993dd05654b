import { useState } from 'react'
import { problemOf } from '#packages/contracts'
import { go, MARKS, Mark, Menu, Pill, request, say } from '#packages/ui'
import type { DesignDetail, VariationEntry } from '../../engine/types/views.ts'
import { Picture } from '../live/picture.tsx'
import { type OpenDesign, pathOf, useHome } from '../views.ts'
import { SaveDrawing } from './save-drawing.tsx'
import { SvgCode } from './svg-code.tsx'

/** One drawing, with what can be done with it. */
export function Variation(props: {
  design: DesignDetail
  variation: VariationEntry
  isMain: boolean
  theme: 'light' | 'dark'
  open: OpenDesign
  /** The next ask begins with it. */
  onFrom(): void
}) {
  const { design, variation, isMain, theme, open, onFrom } = props
  const { file, name, picture, line, w, h, asked: words, path } = variation
  const [sheet, setSheet] = useState<'code' | 'save'>()
  const { view: home } = useHome()
  const others = (home?.projects ?? []).filter(({ kind, old }) => kind !== 'svg' && !old)

  async function tell(work: () => Promise<unknown>) {
    try {
      await work()
    } catch (error) {
      say({ line: problemOf(error).line })
    }
  }
  /** Hands it on, says so and leads there. */
  async function hand(to: string, body: object = {}) {
    const path = pathOf(design.id, 'svg', to)
    const answer = await request<{ said: string; open?: string }>('POST', path, {
      variation: file,
      ...body,
    })
    say({ line: answer.said })
    if (answer.open) go(answer.open)
  }
  async function remove() {
    await open.post(['svg', 'delete'], { variation: file })
    say({ line: `Deleted ${name}.`, undo: () => open.post('undo') })
  }

  return (
    <li className={isMain ? 'on' : undefined}>
      <div className={`design-paper ${theme}`}>
        <Picture src={picture} size={{ w, h }} alt={name} />
      </div>
      <div className="design-about">
        <span title={path}>
          <b>{name}</b> {isMain && <Pill tone="ok">Main</Pill>}
          <small>{line}</small>
          {words && <small>You asked: {words}</small>}
        </span>
        <Menu
          label={`More for ${name}`}
          items={[
            { label: 'Draw from it', mark: MARKS.PENCIL, onClick: onFrom },
            {
              label: 'Make it the main one',
              mark: MARKS.CHECK,
              off: isMain ? 'It is the main one.' : undefined,
              onClick: () => void tell(() => open.post('main', { variation: file })),
            },
            { label: 'Save it…', mark: MARKS.DOWNLOAD, onClick: () => setSheet('save') },
            { label: 'See its code', mark: MARKS.FILE, onClick: () => setSheet('code') },
            {
              label: 'Keep it in the Library',
              mark: MARKS.ARCHIVE,
              onClick: () => void tell(() => hand('library')),
            },
            {
              label: 'Delete',
              mark: MARKS.TRASH,
              bad: true,
              onClick: () => void tell(remove),
            },
            ...others.map(({ id, name: into }) => ({
              label: into,
              group: 'Use it in',
              onClick: () => void tell(() => hand('use', { design: id })),
            })),
          ]}
        >
          <Mark mark={MARKS.MORE} />
        </Menu>
      </div>
      {sheet === 'code' && (
        <SvgCode design={design.id} file={file} onClose={() => setSheet(undefined)} />
      )}
      {sheet === 'save' && (
        <SaveDrawing design={design.id} variation={variation} onClose={() => setSheet(undefined)} />
      )}
    </li>
  )
}
