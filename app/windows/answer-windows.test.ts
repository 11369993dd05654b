import assert from 'node:assert/strict'
import { test } from 'node:test'
import { machineWindows } from '../machine-windows.ts'
import type { Platform, PlatformWindow, Sender } from '../platform/types.ts'
import type { Shell } from '../shell.ts'
import { answerWindows } from './answer-windows.ts'

const APP = { window: 1, mainFrame: true }
const OF_MACHINE = { window: 2, mainFrame: true }
const LOCKED = { url: null, token: '', locked: true }
const NOT_NOW = { ok: false, error: 'Not now.' }

/** Asks a shell as one of its pages. The platform answers what it was asked. */
function shellOf(platform: Partial<Platform> = {}, state: Partial<Shell> = {}) {
  const channels = new Map<string, Parameters<Platform['handle']>[1]>()
  const machines = machineWindows()
  machines.opened(2, 'm1', { name: 'Box', door: 'http://127.0.0.1:9', token: 'theirs' })
  const window = { id: 1 } as PlatformWindow
  const echo = async (options: object, over?: PlatformWindow) => ({ ...options, over: over?.id })
  answerWindows({
    platform: {
      system: 'darwin',
      packaged: true,
      paths: { desktop: '/home/me/Desktop' },
      handle: (channel: string, answer: Parameters<Platform['handle']>[1]) =>
        channels.set(channel, answer),
      pickPaths: echo,
      pickSavePath: echo,
      thumbnail: async (_: string, side: number) => Buffer.from(String(side)),
      opensAtLogin: () => true,
      setOpensAtLogin() {},
      share() {},
      ...platform,
    },
    token: 'ours',
    machineWindows: machines,
    window,
    windows: new Map([[1, window]]),
    locked: false,
    ...state,
  } as unknown as Shell)
  return (channel: string, from: Sender, ...args: unknown[]) =>
    channels.get(`tessary:${channel}`)?.(from, ...args)
}

for (const [who, from, state, answer] of [
  ['the app’s page during a switch', APP, {}, { url: null, token: 'ours' }],
  ['the app’s page while the home is locked', APP, { locked: true }, LOCKED],
  [
    'a machine’s page while the home is locked',
    OF_MACHINE,
    { locked: true },
    { url: 'http://127.0.0.1:9', token: 'theirs' },
  ],
] as const) {
  test(`the door that is told to ${who}`, async () => {
    assert.deepEqual(await shellOf({}, state)('engine', from), answer)
  })
}

for (const [who, from, state] of [
  ['a machine’s page', OF_MACHINE, {}],
  ['a frame in the app’s page', { window: 1, mainFrame: false }, {}],
  ['the app’s page while the home is locked', APP, { locked: true }],
] as const) {
  test(`${who} opens no machine`, async () => {
    assert.deepEqual(await shellOf({}, state)('open-machine', from, 'm1'), NOT_NOW)
  })
}

const KINDS = [{ name: 'Tables', extensions: ['csv'] }]
const FILES = { title: 'Pick files and folders', buttonLabel: 'Add', over: 1 }
for (const [channel, options, system, asked] of [
  [
    'pick-files',
    undefined,
    'darwin',
    { ...FILES, properties: ['openFile', 'openDirectory', 'multiSelections'] },
  ],
  // There the platform would show folders alone.
  ['pick-files', {}, 'linux', { ...FILES, properties: ['openFile', 'multiSelections'] }],
  [
    'pick-files',
    { pictures: true, one: true, at: 'here' },
    'darwin',
    {
      ...FILES,
      filters: [{ name: 'Pictures', extensions: ['png', 'jpg', 'jpeg', 'webp', 'gif'] }],
      properties: ['openFile'],
    },
  ],
  [
    'pick-files',
    { kinds: [...KINDS, { name: 'None' }, 7], at: '/data' },
    'darwin',
    {
      ...FILES,
      defaultPath: '/data',
      filters: KINDS,
      properties: ['openFile', 'multiSelections'],
    },
  ],
  [
    'save-file',
    { name: 'a/b\\c:d.csv', kinds: [] },
    'darwin',
    {
      title: 'Save',
      buttonLabel: 'Save',
      defaultPath: '/home/me/Desktop/a-b-c-d.csv',
      properties: ['createDirectory', 'showOverwriteConfirmation'],
      over: 1,
    },
  ],
] as const) {
  test(`${channel} on ${system} with ${JSON.stringify(options)}`, async () => {
    assert.deepEqual(await shellOf({ system })(channel, APP, options), asked)
  })
}

for (const [size, side] of [
  [1000, '512'],
  [0, '96'],
  [undefined, '96'],
  ['wide', '96'],
  [10, '32'],
  [64.4, '64'],
] as const) {
  test(`a thumbnail of size ${size} is ${side} pixels wide`, async () => {
    const picture = await shellOf()('thumb', APP, '/a.png', size)
    assert.equal(picture, `data:image/png;base64,${Buffer.from(side).toString('base64')}`)
  })
}

for (const [what, platform, channel, wish, answer] of [
  [
    'a checkout never opens at login',
    { packaged: false },
    'login-item',
    true,
    { on: false, can: false },
  ],
  ['nor does the app on Linux', { system: 'linux' }, 'login-item', true, { on: false, can: false }],
  ['the app on a Mac does', {}, 'login-item', undefined, { on: true, can: true }],
  ['only web pages are shared', {}, 'share', { url: 'file:///etc/passwd' }, false],
  [
    'only a Mac has a menu for it',
    { system: 'win32' },
    'share',
    { url: 'https://a.example' },
    false,
  ],
  ['a web page is shared', {}, 'share', { url: 'https://a.example' }, true],
  ['a relative path has no picture', {}, 'thumb', 'a.png', null],
] as const) {
  test(what, async () => assert.deepEqual(await shellOf(platform)(channel, APP, wish), answer))
}
