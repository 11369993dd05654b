import { TARGET } from '#packages/parts/src/design/devices.ts'
import { Dialog, Loaded, Markdown, useRead } from '#packages/ui'
import { Picture } from '../live/picture.tsx'
import { pathOf } from '../views.ts'
import type { Brief } from './views.ts'

/** What Code would be told, with the pictures that go along. */
export function BriefDialog(props: {
  design: string
  pick: { targets: string[]; screens: string[]; in: string; words: string }
  onClose(): void
}) {
  const { design, pick, onClose } = props
  const query = new URLSearchParams({
    targets: pick.targets.join(','),
    screens: pick.screens.join(','),
    in: pick.in,
    words: pick.words,
  })
  const reading = useRead<Brief>(`${pathOf(design, 'brief')}?${query}`)
  return (
    <Dialog wide title="What Code is told" onClose={onClose}>
      <Loaded reading={reading} doing="Taking the pictures">
        {({ text, pictures }) => (
          <>
            <Markdown>{text}</Markdown>
            <div className="design-option-shots">
              {pictures.map(({ n, name, target, part, src, attached }) => (
                <figure key={n}>
                  <Picture src={src} alt={name} />
                  <figcaption>
                    {[`${n}. ${name}`, TARGET[target].name, part, !attached && 'only named']
                      .filter(Boolean)
                      .join(' · ')}
                  </figcaption>
                </figure>
              ))}
            </div>
          </>
        )}
      </Loaded>
    </Dialog>
  )
}
