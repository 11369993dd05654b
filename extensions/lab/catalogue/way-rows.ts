import type { CatalogueWay } from '../engine/types/catalogue.ts'

const everywhere = <Value>(value: Value) => ({ darwin: value, linux: value, win32: value })

/** The ways to install tools. The order is that in which they are looked for. */
export const WAY_ROWS: Record<string, CatalogueWay> = {
  brew: {
    name: 'Homebrew',
    needs: { darwin: ['brew'], linux: ['brew'] },
    // https://docs.brew.sh/Installation
    places: {
      darwin: ['/opt/homebrew/bin', '/usr/local/bin'],
      linux: ['/home/linuxbrew/.linuxbrew/bin', '~/.linuxbrew/bin'],
    },
    manager: true,
  },
  apt: {
    name: 'apt',
    needs: { linux: ['apt-get', 'sudo'] },
    // All in a place’s parent folder counts as the manager’s. /usr/local isn’t apt’s.
    places: { linux: ['/usr/bin/.', '/bin/.'] },
    admin: true,
    manager: true,
  },
  winget: { name: 'winget', needs: { win32: ['winget'] }, manager: true },
  scoop: {
    name: 'Scoop',
    needs: { win32: ['scoop'] },
    places: { win32: ['~/scoop/shims'] },
    manager: true,
  },
  uv: {
    name: 'uv',
    needs: everywhere(['uv']),
    // https://docs.astral.sh/uv/reference/storage
    places: everywhere(['~/.local/bin']),
    manager: true,
  },
  npm: { name: 'npm', needs: everywhere(['npm']), manager: true },
  cargo: {
    name: 'Cargo',
    needs: everywhere(['cargo']),
    places: everywhere(['~/.cargo/bin']),
    manager: true,
  },
  script: {
    name: 'its makers’ script',
    needs: { darwin: ['sh', 'curl'], linux: ['sh', 'curl'] },
  },
  page: { name: 'its page', needs: {} },
}
