import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { contextsOf } from '../docker/runtime.ts'
import { LOCAL_IMAGE } from '../images.ts'
import { failure } from '../last-words.ts'
import type { AppleRuntime, AppleWorld } from './runtime.ts'

const ANSWER_MS = 20_000

type Say = (line: string) => void

/** The image to run: in development the one that was built on this computer, when there is one. */
export async function imageFor(
  image: string,
  world: AppleWorld,
  runtime: AppleRuntime,
  say: Say,
): Promise<string> {
  const { run } = runtime
  const isHere = async (image: string) => (await run(['image', 'inspect', image])).code === 0
  if (world.env.TESSARY_PACKAGED !== '1') {
    if (await isHere(LOCAL_IMAGE)) {
      say(
        image === LOCAL_IMAGE
          ? `${image} is already on this computer`
          : `In development: this computer’s own ${LOCAL_IMAGE}, not ${image}`,
      )
      return LOCAL_IMAGE
    }
    if (await loadFromDocker(world, runtime, say)) return LOCAL_IMAGE
  }
  if (await isHere(image)) {
    say(`${image} is already on this computer`)
    return image
  }
  say(`Getting ${image}`)
  const pull = await run(['image', 'pull', '--progress', 'plain', image], { onLine: say })
  if (pull.code !== 0) throw failure(`This computer couldn’t get ${image}`, pull)
  return image
}

/** Images are built with Docker: takes the one over from there. False when no Docker has it. */
async function loadFromDocker(
  world: AppleWorld,
  { run }: AppleRuntime,
  say: Say,
): Promise<boolean> {
  const { find, exec, home, now } = world
  const docker = find('docker')
  const context = docker && (await contextWithImage(world, docker))
  if (!docker || !context) return false

  say('Loading the development image from Docker…')
  const file = join(home, 'cache', `dev-image-${process.pid}-${now()}.tar`)
  await mkdir(join(home, 'cache'), { recursive: true })
  try {
    const save = await exec(docker, ['--context', context, 'save', '-o', file, LOCAL_IMAGE])
    if (save.code !== 0) throw failure(`Docker didn’t hand over ${LOCAL_IMAGE}`, save)
    const load = await run(['image', 'load', '-i', file])
    if (load.code !== 0) throw failure(`Apple’s container didn’t take ${LOCAL_IMAGE}`, load)
  } finally {
    await rm(file, { force: true })
  }
  say(`In development: this computer’s own ${LOCAL_IMAGE}, from Docker`)
  return true
}

async function contextWithImage(world: AppleWorld, docker: string): Promise<string | undefined> {
  for (const context of await contextsOf(world, docker)) {
    const inspect = ['--context', context, 'image', 'inspect', LOCAL_IMAGE]
    const { code } = await world.exec(docker, inspect, { timeout: ANSWER_MS })
    if (code === 0) return context
  }
  return undefined
}
