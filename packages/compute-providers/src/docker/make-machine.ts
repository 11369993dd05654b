import { count } from '#packages/contracts'
import { LOCAL_IMAGE } from '../images.ts'
import { failure, plainLine } from '../last-words.ts'
import { checkPort, startNewMachine } from '../new-machine.ts'
import { sizeOf } from '../sizes.ts'
import type { ComputeSize, MachineAsk, MadeMachine, OnStep } from '../types.ts'
import type { Engine } from './engine.ts'
import { ownVm, startOwnVm } from './own-vm.ts'

/** Makes a machine, within what the engine may hand out. */
export async function makeMachine(
  engine: Engine,
  ask: MachineAsk,
  onStep: OnStep,
): Promise<MadeMachine> {
  const { world, own, run } = engine
  const say = (line: string) => onStep({ line })
  const size = sizeOf(ask.size, world.room(world.home))
  checkPort(ask.port)
  if (own) await startOwnVm(world, size, onStep)
  const { cpus, memoryMb } = await roomFor(size, engine, say)
  const image = await imageFor(ask.image, engine, say)

  const commands = {
    run,
    room: ['--cpus', String(cpus), '--memory', `${memoryMb}m`],
    createVolume: ['volume', 'create'],
    removeVolume: ['volume', 'rm'],
    removeContainer: ['rm', '-f'],
  }
  return startNewMachine(ask, image, commands, { home: world.home, say })
}

/** What the machine gets of its size, where the engine has less. */
async function roomFor(
  size: Pick<ComputeSize, 'cpus' | 'memoryMb'>,
  { world, own, runtime }: Engine,
  say: (line: string) => void,
) {
  const vm = own ? await ownVm(world) : undefined
  const most = vm?.cpus && vm.memoryMb ? vm : runtime.given
  const cpus = Math.min(size.cpus, most?.cpus ?? size.cpus)
  const memoryMb = Math.min(size.memoryMb, most?.memoryMb ?? size.memoryMb)
  if (cpus < size.cpus || memoryMb < size.memoryMb) {
    const room = `${count(cpus, 'CPU')} and ${memoryMb} MiB`
    say(`Docker was given ${room} of this computer: this machine gets that`)
  }
  return { cpus, memoryMb }
}

/** The image to run: in development the one that was built on this computer, when there is one. */
async function imageFor(
  image: string,
  { world, run }: Engine,
  say: (line: string) => void,
): Promise<string> {
  const isHere = async (image: string) => (await run(['image', 'inspect', image])).code === 0
  const inDevelopment = world.env.TESSARY_PACKAGED !== '1'
  if (inDevelopment && image !== LOCAL_IMAGE && (await isHere(LOCAL_IMAGE))) {
    say(`In development: this computer’s own ${LOCAL_IMAGE}, not ${image}`)
    return LOCAL_IMAGE
  }
  if (await isHere(image)) {
    say(`${image} is already on this computer`)
    return image
  }
  say(`Getting ${image}`)
  const pull = await run(['pull', image], { onLine: (line) => say(plainLine(line)) })
  if (pull.code !== 0) throw failure(`This computer couldn’t get ${image}`, pull)
  return image
}
