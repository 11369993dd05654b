import type { BenchOptions, FlowBench, Mask } from '../types/index.ts'

/** The Lab’s runs, whose lines and results are told in demo values. */
export function maskedBench(bench: FlowBench, mask: Mask): FlowBench {
  const optionsIn = (options: BenchOptions): BenchOptions => {
    const { onLine } = options
    if (!onLine) return options
    return { ...options, onLine: (line, isError) => onLine(mask.swapWords(line), isError) }
  }

  return {
    async file(experiment, file, args, options) {
      return mask.swapValue(await bench.file(experiment, file, args, optionsIn(options)))
    },
    async snippet(experiment, code, options) {
      return mask.swapValue(await bench.snippet(experiment, code, optionsIn(options)))
    },
    recordedRuns: bench.recordedRuns?.bind(bench),
  }
}
