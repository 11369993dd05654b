import { Label, MARKS, Mark, Menu, Press, Select, tell } from '#packages/ui'
import type { FamilyEntry, TypeEntry } from '../../engine/types/system-view.ts'
import { AddFiles } from './add-files.tsx'
import { GoogleFonts } from './google-fonts.tsx'
import type { SystemProps } from './pages.ts'
import { shownFamily, useFonts } from './use-fonts.ts'
import { usedWords } from './used-words.ts'

const FROM = {
  shipped: 'comes along',
  google: 'Google Fonts',
  brand: 'from the brand',
  yours: 'yours',
}

/** The type roles, each in its font, and the fonts that the design has. */
export function Type({ design, open }: SystemProps) {
  const { type, typeLine, fonts } = design.system
  useFonts(fonts.families)
  return (
    <>
      <section>
        <Label>{typeLine}</Label>
        <ul className="design-rows">
          {type.map((role) => (
            <Role key={role.name} role={role} families={fonts.families} open={open} />
          ))}
        </ul>
      </section>
      <section>
        <Label>Fonts</Label>
        <ul className="design-rows">
          {fonts.families.map(({ family, from, weights, arabic, roles, files }) => (
            <li key={family}>
              <span title={files.join('\n')}>
                <span style={{ fontFamily: shownFamily(family) }}>{family}</span>
                <small>
                  {[FROM[from], weights, arabic && 'Arabic too', roles.join(', ')]
                    .filter(Boolean)
                    .join(' · ')}
                </small>
              </span>
              <Press
                kind="quiet sm"
                label="Take it out"
                onPress={() => open.post(['fonts', 'remove'], { family })}
              />
            </li>
          ))}
        </ul>
        <div className="design-presses">
          {fonts.shipped.length > 0 && (
            <Menu
              label="Add one that comes along"
              items={fonts.shipped.map(({ family, weights, arabic }) => ({
                label: family,
                line: [weights, arabic && 'Arabic too'].filter(Boolean).join(' · '),
                onClick: () => void tell(open.post(['fonts', 'add'], { family })),
              }))}
            >
              Add one that comes along
              <Mark mark={MARKS.DOWN} size={10} />
            </Menu>
          )}
          <AddFiles
            label="Add font files"
            accept=".woff2,.woff,.ttf,.otf"
            onFiles={(files) => open.post(['fonts', 'add'], { files })}
          />
        </div>
      </section>
      <GoogleFonts open={open} />
    </>
  )
}

function Role(props: { role: TypeEntry; families: FamilyEntry[]; open: SystemProps['open'] }) {
  const { role, families, open } = props
  const { name, label, font, size, weight, uses, family, css } = role
  const style = {
    fontFamily: family ? shownFamily(family) : css,
    fontSize: Math.min(size, 32),
    fontWeight: weight,
  }
  return (
    <li>
      <span title={name}>
        <span className="design-sample" style={style}>
          {label}
        </span>
        <small>
          {font} · {size} px · {weight} · {usedWords(uses)}
        </small>
      </span>
      {families.length > 0 && (
        <Select
          name={`Font of ${label}`}
          value={family ?? ''}
          options={[
            { value: '', label: 'The system font' },
            ...families.map((one) => ({ value: one.family, label: one.family })),
          ]}
          onChange={(next) =>
            void tell(open.post(['fonts', 'role'], { role: name, ...(next && { family: next }) }))
          }
        />
      )}
    </li>
  )
}
