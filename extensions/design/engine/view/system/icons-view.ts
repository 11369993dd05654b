import { inWords } from '#packages/contracts'
import { iconRefs, OWN_SET } from '../../scaffold/icon-refs.ts'
import { iconSvg, ownIcons } from '../../scaffold/own-icons.ts'
import { sets, svgOf } from '../../system/icon-sets.ts'
import type { DesignFile } from '../../types/folder.ts'
import type { IconSetEntry, IconsView } from '../../types/system-view.ts'

const MOST_SAMPLES = 10
const OWN_SAMPLES = 3

export const EMPTY_ICONS: IconsView = { picked: [], line: 'None', sets: [], sample: [] }

export function iconsView(dir: string, { icons }: Pick<DesignFile, 'icons'>): IconsView {
  const own = ownIcons(dir)
  const shipped = sets()
  const isPicked = (id: string) => icons.sets.includes(id)
  const used = iconRefs(dir)
  const first = shipped.find(({ id }) => id === icons.sets[0])
  const refs = used.length > 0 ? used : (first?.sample ?? []).map((name) => `${first?.id}/${name}`)
  const names = icons.sets.map((id) => shipped.find((set) => set.id === id)?.name ?? id)

  return {
    picked: [...icons.sets, ...(own.size > 0 ? [OWN_SET] : [])],
    line: inWords([...names, ...(own.size > 0 ? ['your own'] : [])]) || 'None picked',
    sets: [
      ...shipped.map(({ sample, ...set }): IconSetEntry => {
        const svgs = sample.flatMap((name) => svgOf(`${set.id}/${name}`) ?? [])
        return { ...set, picked: isPicked(set.id), sample: svgs }
      }),
      {
        id: OWN_SET,
        name: 'Your icons',
        count: own.size,
        picked: own.size > 0,
        style: own.size > 0 ? 'from your files' : 'drop SVGs to make it',
        sample: [...own.values()].slice(0, OWN_SAMPLES),
      },
    ],
    sample: refs
      .flatMap((ref) => {
        const svg = iconSvg(dir, ref, own)
        return svg ? [{ ref, svg }] : []
      })
      .slice(0, MOST_SAMPLES),
  }
}
