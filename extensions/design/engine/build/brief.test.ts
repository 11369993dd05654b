import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { upperFirst } from '#packages/contracts'
import { shownPath } from '#packages/os'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { makeDesign } from '../life/layout.ts'
import { dirOf } from '../store/folders.ts'
import { testDesign } from '../test-design.ts'
import { writeIn } from '../test-folder.ts'
import { briefText } from './brief.ts'
import type { BuildPicture } from './pictures.ts'

async function shop(t: TestContext, targets: TargetId[], files: string[]) {
  const { here } = await testDesign(t)
  const project = here(() => makeDesign({ name: 'Shop', targets }))
  const dir = here(() => dirOf(project))
  for (const file of files) writeIn(dir, `src/${file}`, '')
  return { here, project, dir }
}

function picture(n: number, screen: string, target: TargetId, part?: BuildPicture['part']) {
  const rel = `.design/build/${n}-${screen}-${target}.png`
  const name = upperFirst(screen)
  return { n, screen, name, target, rel, file: rel, hash: '', ...(part ? { part } : {}) }
}

test('a brief says what to build from which file, and what the pictures show', async (t) => {
  const { here, project, dir } = await shop(
    t,
    ['desktop', 'mobile', 'phone-app'],
    [
      'screens/Home.tsx',
      'screens/Home.phone-app.tsx',
      'screens/Pay.phone-app.tsx',
      'components/Card.tsx',
      'components/Card.phone-app.tsx',
      'components/TabBar.phone-app.tsx',
      'components/notes.txt',
      'data/items.json',
      'data/people.json',
    ],
  )
  writeIn(
    dir,
    'src/tokens.css',
    `:root { --ink: #111; --paper: #fff; --line: #eee; --primary: #00f; --danger: rgb(255, 0, 0);
      --r-card: 8px; --type-body: 400 16px/1.5 Inter, sans-serif }
    [data-theme="dark"] { --ink: #fff; --paper: #ffffff }`,
  )
  const pictures = [
    picture(1, 'home', 'desktop', { k: 1, of: 2 }),
    picture(2, 'home', 'desktop', { k: 2, of: 2 }),
    picture(3, 'home', 'mobile'),
    picture(4, 'home', 'phone-app'),
    picture(5, 'pay', 'phone-app'),
  ]
  const pick = { words: ' Use our API. ' }
  assert.equal(
    here(() => briefText(project, pick, pictures, { install: 'Install first.' })),
    `Install first.

Build “Shop” from its design.

The design: ${shownPath(dir)}/ (a small React app;
how it is laid out: ../DESIGN.md; see it running there: npm run dev -- --mode <target>).

Targets:
- Desktop: the website at 1440 wide. Pictures 1–2.
- Mobile: the same website at 390 wide, one responsive site with Desktop. Picture 3.
- Phone app: a native iPhone app, in SwiftUI unless this project is already React Native. The pictures
  show how it looks; build it with the platform's own controls. Pictures 4–5.

Screens, with their code for each target:
- Home: src/screens/Home.tsx (Desktop, Mobile); src/screens/Home.phone-app.tsx (Phone app)
- Pay: src/screens/Pay.phone-app.tsx (Phone app only)
Components: Card (src/components/); TabBar (Phone app only).
Content: src/data/items.json, people.json.

The colours (src/tokens.css, light / dark):
--ink #111111 / #ffffff · --paper #ffffff · --line #eeeeee · --primary #0000ff
--danger #ff0000
Type: --type-body 400 16px/1.5 Inter, sans-serif

Pictures (attached, in this order): 1. Home · Desktop, part 1 of 2  2. Home · Desktop, part 2 of 2  3. Home · Mobile  4. Home · Phone app  5. Pay · Phone app

What I want: Use our API.`,
  )
})

test('a brief keeps to what was picked, and a pick of nothing there is all', async (t) => {
  const { here, project } = await shop(
    t,
    ['desktop', 'phone-app'],
    ['screens/Home.tsx', 'screens/Pay.tsx', 'components/TabBar.phone-app.tsx'],
  )
  const brief = (pick: object, pictures: BuildPicture[] = []) => {
    const lines = here(() => briefText(project, pick, pictures)).split('\n')
    return lines.filter((line) => /^- |^Components|^Pictures|^More/.test(line))
  }
  const none = 'Pictures: none could be taken here; see the screens running with npm run dev.'
  assert.deepEqual(brief({ targets: ['desktop'], screens: ['pay'] }), [
    '- Desktop: the website at 1440 wide.',
    '- Pay: src/screens/Pay.tsx (Desktop)',
    none,
  ])
  const all = brief({})
  assert.ok(all.includes('- Home: src/screens/Home.tsx (Desktop, Phone app)'))
  assert.ok(all.includes('Components: TabBar (src/components/, Phone app only).'))
  assert.deepEqual(brief({ targets: ['tablet'], screens: ['gone'] }), all)

  const many = Array.from({ length: 21 }, (_, at) => picture(at + 1, 'home', 'desktop'))
  assert.equal(
    brief({}, many).at(-1),
    'More pictures, not attached (open them in the design): 21. Home · Desktop (.design/build/21-home-desktop.png)',
  )
})

test('a design without a screen has a brief too', async (t) => {
  const { here, project } = await shop(t, ['desktop'], [])
  assert.ok(here(() => briefText(project, {}, [])).includes('\nScreens: none drawn yet.\n'))
})
