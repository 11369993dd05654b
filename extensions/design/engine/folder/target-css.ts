import { TARGET, TARGETS, type Target, type TargetId } from '#packages/parts/src/design/devices.ts'

const HEADER = `/* What this design's targets ask of every screen (extensions/design/README.md › Targets). Design writes this file from design.json's
   targets: add or take out a target in Design (System › the design's properties), not here. A small difference for one
   target goes in a screen's own CSS under :root[data-target="phone-app"]; a big one in a file of its own
   (Learn.phone-app.tsx). */
`

const SIDES = ['top', 'bottom', 'left', 'right']
const NO_SAFE_AREA = SIDES.map((side) => `--safe-${side}: 0px`)

const BLOCKS = new Map(TARGETS.map((id) => [id, blockOf(TARGET[id])]))

/** The text of `src/target.css`: safe areas, pressable sizes and each platform’s ground rules. */
export function targetCss(targets: readonly TargetId[]): string {
  return [HEADER, ...targets.map((target) => BLOCKS.get(target) ?? '')].join('\n')
}

function blockOf(target: Target) {
  const root = `:root[data-target="${target.id}"]`
  const rule: Rule = (elements, lines, weak) => {
    const its = elements.map((element) => `${root} ${element}`.trimEnd()).join(', ')
    const selector = weak ? `:where(${its})` : its
    const inside = lines.map((line) => `  ${line}${line.startsWith('/*') ? '' : ';'}\n`)
    return `${selector} {\n${inside.join('')}}\n`
  }
  const head = `/* ${target.name}: ${target.noun}, ${target.w} × ${target.h}, ${target.input}. */\n`
  return head + targetRules(target, rule)
}

/** Without elements, the rule is the root’s own. A weak one gives way to whatever the design says. */
type Rule = (elements: string[], lines: string[], weak?: 'weak') => string

function targetRules({ id, touch }: Target, rule: Rule) {
  if (id === 'phone-app') return touchApp('iPhone', rule)
  if (id === 'tablet-app') return touchApp('iPad', rule)
  if (id === 'desktop-app') return windowApp(rule)
  return rule([''], [...NO_SAFE_AREA, `--tap: ${touch ? 44 : 32}px`])
}

function touchApp(device: string, rule: Rule) {
  const pressed = [
    'button',
    '[role="button"]',
    'select',
    'input:not([type="checkbox"], [type="radio"], [type="range"])',
  ]
  return [
    rule(
      [''],
      [
        `/* What the status bar and the home indicator cover: the device says (env()); Design's frames show them as on an ${device}. */`,
        ...SIDES.map((side) => `--safe-${side}: env(safe-area-inset-${side}, 0px)`),
        '/* The smallest thing a finger presses. */',
        '--tap: 44px',
        '-webkit-text-size-adjust: 100%',
        '-webkit-tap-highlight-color: transparent',
      ],
    ),
    rule(['body'], ['min-height: 100dvh', 'overscroll-behavior-y: none']),
    rule(pressed, ['min-height: var(--tap)', 'touch-action: manipulation'], 'weak'),
    rule(['button', '[role="button"]'], ['min-width: var(--tap)'], 'weak'),
    // Safari zooms into a field with smaller type.
    rule(['input', 'select', 'textarea'], ['font-size: max(16px, 1em)'], 'weak'),
    '/* No hover on a touch screen: nothing here, and nothing in the screens, shows or works only on hover. */\n',
  ].join('')
}

function windowApp(rule: Rule) {
  const selects = (value: string) => [`-webkit-user-select: ${value}`, `user-select: ${value}`]
  return [
    rule([''], [...NO_SAFE_AREA, '/* Dense: a row, a button, a field. */', '--tap: 28px']),
    '/* The app fills its window and never scrolls as a page: each pane scrolls inside itself, and it resizes. */\n',
    rule(['', 'body'], ['height: 100%', 'overflow: hidden']),
    rule(['#root'], ['height: 100%', 'min-width: 0']),
    rule(['body'], ['cursor: default', ...selects('none')]),
    rule(['input', 'textarea', '[contenteditable]', 'p', 'td', 'pre', 'code'], selects('text')),
    rule(['button', 'input', 'select', 'textarea'], ['font: inherit'], 'weak'),
  ].join('')
}
