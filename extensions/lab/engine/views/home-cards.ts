import { notBuilt } from '../not-built.ts'
import type { ExperimentRow } from '../types/places.ts'
import type { ExperimentCard, HomeCard } from '../types/views.ts'

/** All experiments as the Lab’s home shows them, the last used first. */
export function homeCards(): HomeCard[] {
  return notBuilt('the experiments on the home')
}

export function homeCardOf(row: ExperimentRow, waiting: ReadonlySet<string>): HomeCard {
  return notBuilt('an experiment on the home', row, waiting)
}

export function experimentCard(row: ExperimentRow): ExperimentCard {
  return notBuilt('an experiment in a list', row)
}

/** The experiments in which an ask waits. */
export function waitingExperiments(): Set<string> {
  return notBuilt('the experiments in which an ask waits')
}
