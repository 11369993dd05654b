import { chmod, mkdir, rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { TessaryError } from '#packages/contracts'
import { hasTool, toolPlace } from '#packages/os'
import { diskUse } from '../disk-use.ts'
import { getPinned } from '../downloads.ts'
import type { DriverWorld } from '../driver-world.ts'
import { failure } from '../last-words.ts'
import type { OnStep, Pin } from '../types.ts'

/*
 * The app’s own Docker on a Mac: Colima and Lima, which run a Linux machine, and the command line
 * that speaks to the Docker in it. All of it lies in the home.
 */

type Part = 'colima' | 'lima' | 'docker'

/**
 * By Node’s word for the processor. Nobody has checked a digest yet: until then the sizes are
 * rough, and nothing is fetched.
 */
const DOCKER_KIT: Record<string, DockerKit> = {
  arm64: kitPins({ colima: 'arm64', lima: 'arm64', docker: 'aarch64' }),
  x64: kitPins({ colima: 'x86_64', lima: 'x86_64', docker: 'x86_64' }),
}

function kitPins(arch: Record<Part, string>): DockerKit {
  return {
    colima: {
      what: 'Colima',
      url: `https://github.com/abiosoft/colima/releases/download/v0.9.1/colima-Darwin-${arch.colima}`,
      bytes: 10_000_000,
      sha256: '',
    },
    lima: {
      what: 'Lima',
      url: `https://github.com/lima-vm/lima/releases/download/v1.2.1/lima-1.2.1-Darwin-${arch.lima}.tar.gz`,
      bytes: 35_000_000,
      sha256: '',
    },
    docker: {
      what: 'Docker’s command line',
      url: `https://download.docker.com/mac/static/stable/${arch.docker}/docker-28.3.3.tgz`,
      bytes: 20_000_000,
      sha256: '',
    },
  }
}

const TAR = '/usr/bin/tar'

export type DockerKit = Record<Part, Pin>

export function kitOf({ arch }: DriverWorld): DockerKit {
  const kit = DOCKER_KIT[arch]
  if (kit) return kit
  throw new TessaryError('Docker’s machines aren’t made on this processor.', { status: 409 })
}

/** What getting the kit downloads. */
export function kitBytes(world: DriverWorld): number {
  return Object.values(kitOf(world)).reduce((sum, { bytes }) => sum + bytes, 0)
}

export function hasKit(world: DriverWorld): boolean {
  return (['colima', 'limactl', 'docker'] as const).every((tool) => hasTool(tool, world))
}

/** A program of the kit; on a Mac each has its place. */
export function kitProgram(tool: 'colima' | 'limactl' | 'docker', world: DriverWorld): string {
  return toolPlace(tool, world) ?? tool
}

/** Where Colima keeps the machine, and where Docker’s command line keeps what it is set to. */
export function colimaHome({ home }: DriverWorld): string {
  return join(home, 'colima')
}
export function dockerConfig({ home }: DriverWorld): string {
  return join(home, 'compute', 'docker-config')
}

export function kitUse(world: DriverWorld): Promise<number> {
  return diskUse(kitPlaces(world))
}

export async function removeKit(world: DriverWorld): Promise<{ bytes: number }> {
  const bytes = await kitUse(world)
  for (const place of kitPlaces(world)) await rm(place, { recursive: true, force: true })
  return { bytes }
}

function kitPlaces(world: DriverWorld) {
  const tools = ['colima', 'lima', 'docker'].map((part) => join(world.home, 'tools', part))
  return [...tools, colimaHome(world), dockerConfig(world)]
}

/** Puts the kit into the home. What was there stays until its replacement is whole. */
export async function installKit(
  world: DriverWorld,
  kit: DockerKit,
  onStep: OnStep,
): Promise<void> {
  const { home, exec, download, now } = world
  const say = (line: string) => onStep({ line })
  const tools = join(home, 'tools')
  const downloads = join(home, 'cache', 'downloads')
  const [colima, lima, docker] = ['colima', 'lima.tar.gz', 'docker.tgz'].map((file) =>
    join(downloads, file),
  ) as [string, string, string]
  await mkdir(tools, { recursive: true })
  await mkdir(downloads, { recursive: true })
  await getPinned(kit.colima, colima, download, say)
  await getPinned(kit.lima, lima, download, say)
  await getPinned(kit.docker, docker, download, say)

  say('Unpacking')
  const fresh = join(home, 'cache', `docker-kit-${process.pid}-${now()}`)
  try {
    await rm(fresh, { recursive: true, force: true })
    await mkdir(join(fresh, 'lima'), { recursive: true })
    for (const [archive, folder] of [
      [lima, join(fresh, 'lima')],
      [docker, fresh],
    ] as const) {
      const unpacked = await exec(TAR, ['-xzf', archive, '-C', folder])
      if (unpacked.code !== 0) throw failure('What the Tessary got didn’t unpack', unpacked)
    }
    const program = join(fresh, 'colima', 'bin', 'colima')
    await mkdir(dirname(program), { recursive: true })
    await rename(colima, program)
    await chmod(program, 0o755)
    for (const part of ['colima', 'lima', 'docker']) {
      await rm(join(tools, part), { recursive: true, force: true })
      await rename(join(fresh, part), join(tools, part))
    }
  } finally {
    await rm(fresh, { recursive: true, force: true })
  }
  await rm(lima, { force: true })
  await rm(docker, { force: true })

  if (!hasKit(world)) {
    throw new TessaryError('Colima, Lima or Docker’s command line is missing after unpacking.', {
      status: 502,
    })
  }
  say('Docker is ready; its machine starts with the first machine made')
}
