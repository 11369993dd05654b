import { upperFirst } from '#packages/contracts'
import type { HelperDriver, HelperModel, ModelsNow, TakenModel } from '../types.ts'
import { helperOf } from './table.ts'
import type { Drivers, ListedModel } from './types.ts'

/** The models to pick from, as far as is known without running anything. */
export function modelsNow(drivers: Drivers, id: string, bin?: string): ModelsNow<ListedModel> {
  const driver = Object.hasOwn(drivers, id) ? drivers[id] : undefined
  if (!driver) return { live: false, models: [...(helperOf(id)?.models ?? [])] }
  if (driver.modelsNow) return driver.modelsNow(bin)
  const driverModels = namedBy(driver, bin)
  if (driverModels.length === 0) return { live: false, models: [...driver.MODELS] }
  return { live: true, models: withNamed(driver.MODELS, driverModels) }
}

function namedBy({ takesNow }: HelperDriver, bin: string | undefined): TakenModel[] {
  return (bin && takesNow?.(bin).models) || []
}

/** A program that names some of its models runs ours too, and perhaps newer ones. */
function withNamed(table: readonly HelperModel[], named: TakenModel[]): ListedModel[] {
  const names = new Set(named.map(({ cli }) => cli))
  const ours = table.map((model) => {
    const { name, line, alias, cli } = model
    const isNamed = names.has(cli) || (alias !== undefined && names.has(alias))
    return isNamed ? model : { ...model, line: `${line} · ${name} by its full name` }
  })
  const tableNames = new Set(table.flatMap(({ id, alias, cli }) => [id, alias, cli]))
  const others = [...names].filter((name) => !tableNames.has(name))
  return [...ours, ...others.map((cli) => ({ id: cli, name: nameMadeFrom(cli), cli }))]
}

/** "opus-next" is "Opus Next". */
function nameMadeFrom(cli: string): string {
  return cli
    .split(/[-_\s]+/)
    .map(upperFirst)
    .join(' ')
}
