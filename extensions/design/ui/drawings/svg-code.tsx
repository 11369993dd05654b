import { Code, Dialog, Loaded, useRead } from '#packages/ui'
import { changesDesign, pathOf } from '../views.ts'

/** What a drawing is written as. */
export function SvgCode(props: { design: string; file: string; onClose(): void }) {
  const { design, file, onClose } = props
  const path = `${pathOf(design, 'svg', 'code')}?${new URLSearchParams({ variation: file })}`
  const reading = useRead<{ name: string; svg: string }>(path, changesDesign)
  return (
    <Dialog wide title={file} onClose={onClose}>
      <Loaded reading={reading} doing="Reading it">
        {({ svg }) => <Code language="xml">{svg}</Code>}
      </Loaded>
    </Dialog>
  )
}
