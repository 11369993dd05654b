import { Btn, Empty, Head, Loaded } from '#packages/ui'
import type { PageProps } from '../pages.ts'
import { AllThemes } from './all-themes.tsx'
import { OneTheme } from './one-theme.tsx'
import { useThemes } from './views.ts'

/** Settings › Make it yours: every theme, or one by its id. */
export function Themes({ parts: [id], go }: PageProps) {
  const reading = useThemes()
  const open = (theme?: string) => go(theme ? `themes/${encodeURIComponent(theme)}` : 'themes')
  return (
    <>
      {!reading.view && <Head title="Make it yours" />}
      <Loaded reading={reading} doing="Reading your themes">
        {(view) => {
          if (!id) return <AllThemes view={view} onChange={reading.show} onOpen={open} />
          const theme = view.mine.find((one) => one.id === id)
          if (theme) {
            return (
              <OneTheme key={id} theme={theme} view={view} onChange={reading.show} onOpen={open} />
            )
          }
          return (
            <>
              <Head title="Make it yours" />
              <Empty title="This theme is gone.">
                <Btn onClick={() => open()}>See all themes</Btn>
              </Empty>
            </>
          )
        }}
      </Loaded>
    </>
  )
}
