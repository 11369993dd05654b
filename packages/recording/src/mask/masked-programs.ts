import type { LiveProgram, ProgramResult } from '#packages/engine'
import type { AskingPrograms, Mask } from '../types/index.ts'

/** Programs that are asked in demo values, run with real ones, and print demo ones. */
export function maskedPrograms(programs: AskingPrograms, mask: Mask): Required<AskingPrograms> {
  const argumentsOut = (args: string[]) => args.map((arg) => mask.unswapText(arg))

  return {
    async exec(command, args, options) {
      return resultIn(
        await programs.exec(command, argumentsOut(args), inputOut(options, mask)),
        mask,
      )
    },

    spawn(command, args, options) {
      return programIn(programs.spawn(command, argumentsOut(args), inputOut(options, mask)), mask)
    },

    asks(command, args) {
      if (!programs.asks) return args
      const real = argumentsOut(args)
      const sent = programs.asks(command, real)
      const sameLength = sent.length === args.length
      return sent.map((arg, place) =>
        // What is asked holds the engine’s own words, which are never swapped back.
        sameLength && arg === real[place] ? (args[place] ?? arg) : mask.keepText(arg),
      )
    },
  }
}

function inputOut<Options extends { input?: string }>(
  options: Options | undefined,
  mask: Mask,
): Options | undefined {
  if (options?.input === undefined) return options
  return { ...options, input: mask.unswapWords(options.input) }
}

function programIn(program: LiveProgram, mask: Mask): LiveProgram {
  return {
    onLine: (hearer) =>
      program.onLine((line, ...fromError) => hearer(mask.swapWords(line), ...fromError)),
    done: program.done.then((result) => resultIn(result, mask)),
    stop: (signal) => program.stop(signal),
    running: () => program.running(),
  }
}

function resultIn(result: ProgramResult, mask: Mask): ProgramResult {
  return { ...result, out: mask.swapWords(result.out), err: mask.swapWords(result.err) }
}
