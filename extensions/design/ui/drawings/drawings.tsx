import { useState } from 'react'
import { Composer } from '#packages/parts/src/chat/index.ts'
import { Empty, Head, MARKS, Mark, Menu, Seg } from '#packages/ui'
import type { DesignDetail, SvgView } from '../../engine/types/views.ts'
import { DesignMenu } from '../open/design-menu.tsx'
import { Standing } from '../open/standing.tsx'
import { useTheme } from '../play/use-theme.ts'
import { useWho } from '../use-who.ts'
import type { OpenDesign } from '../views.ts'
import { LatestAsk } from './latest-ask.tsx'
import { Variation } from './variation.tsx'

/** An SVG design: its variations, what was last asked for, and where more is asked. */
export function Drawings(props: { design: DesignDetail; svg: SvgView; open: OpenDesign }) {
  const { design, svg, open } = props
  const { variations, main, ask, counts } = svg
  const [from, setFrom] = useState<string>()
  const [count, setCount] = useState(svg.count)
  const [theme, setTheme] = useTheme()
  const start = variations.find(({ file }) => file === from)
  const { models, who, pickFrom } = useWho(design)
  const keep = `design ${design.id}`

  async function send(request: string) {
    const more = start && { from: start.file, as: 'change' }
    await open.post('change', { request, who, count, ...more })
    setFrom(undefined)
  }

  return (
    <div className="design-open">
      <Head title={design.name}>
        <DesignMenu design={design} open={open} />
      </Head>
      <div className="design-scroll">
        <div className="design-page wide">
          {variations.length > 0 && (
            <section>
              <header className="design-side-head">
                <h1>Variations</h1>
                <Seg
                  label="Ground"
                  value={theme}
                  options={[
                    { value: 'light', label: 'On light' },
                    { value: 'dark', label: 'On dark' },
                  ]}
                  onChange={setTheme}
                />
              </header>
              <ul className="design-drawings">
                {variations.map((variation) => (
                  <Variation
                    key={variation.file}
                    design={design}
                    variation={variation}
                    idea={ask?.candidates.find(({ file }) => file === variation.file)?.idea}
                    isMain={variation.file === main}
                    theme={theme}
                    open={open}
                    onFrom={() => setFrom(variation.file)}
                  />
                ))}
              </ul>
            </section>
          )}
          {ask && <LatestAsk design={design} ask={ask} theme={theme} open={open} />}
          {variations.length === 0 && !ask && (
            <Empty title="No drawing yet." line="Say below what it should be." />
          )}
        </div>
      </div>
      <div className="design-foot">
        <Standing design={design} open={open} />
        <Composer
          label="Write to Design"
          placeholder={start ? `What should change in ${start.name}?` : 'What should be drawn?'}
          keep={keep}
          models={models}
          onPick={pickFrom(keep)}
          onSend={send}
        >
          <Menu
            label={`How many: ${count}`}
            items={counts.map((n) => ({
              label: n === 1 ? 'One' : `${n} variations`,
              on: n === count,
              onClick: () => setCount(n),
            }))}
          >
            {count === 1 ? 'One' : `${count} variations`}
            <Mark mark={MARKS.DOWN} size={10} />
          </Menu>
          {start && (
            <Menu
              label={`From ${start.name}`}
              items={[{ label: 'Draw something new', onClick: () => setFrom(undefined) }]}
            >
              <span className="c-write-model">From {start.name}</span>
              <Mark mark={MARKS.DOWN} size={10} />
            </Menu>
          )}
        </Composer>
      </div>
    </div>
  )
}
