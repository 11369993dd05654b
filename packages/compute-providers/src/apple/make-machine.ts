import { checkPort, startNewMachine } from '../new-machine.ts'
import { sizeOf } from '../sizes.ts'
import type { MachineAsk, MadeMachine, OnStep } from '../types.ts'
import { imageFor } from './image-for.ts'
import type { AppleRuntime, AppleWorld } from './runtime.ts'
import { startService } from './service.ts'

/** Makes a machine, whose volume has a size here. */
export async function makeMachine(
  world: AppleWorld,
  runtime: AppleRuntime,
  ask: MachineAsk,
  onStep: OnStep,
): Promise<MadeMachine> {
  const { run } = runtime
  const say = (line: string) => onStep({ line })
  const { cpus, memoryMb, diskGb } = sizeOf(ask.size, world.room(world.home))
  checkPort(ask.port)
  await startService(world, runtime, say)
  const image = await imageFor(ask.image, world, runtime, say)

  const commands = {
    run,
    room: ['-c', String(cpus), '-m', `${memoryMb}M`],
    createVolume: ['volume', 'create', '-s', `${diskGb}G`],
    removeVolume: ['volume', 'delete'],
    removeContainer: ['delete', '--force'],
  }
  return startNewMachine(ask, image, commands, { home: world.home, say, onLine: stepsOf(say) })
}

/** Tells each numbered step once: it is printed every second, with the seconds at its end. */
function stepsOf(say: (line: string) => void) {
  let last = ''
  return (line: string) => {
    const step = line.replace(/\s*\[\d+s\]\s*$/, '')
    if (step === last || !/^\[\d+\/\d+\]\s+\S/.test(step)) return
    last = step
    say(step)
  }
}
