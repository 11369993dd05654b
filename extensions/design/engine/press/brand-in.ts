import { badInput, count, present } from '#packages/contracts'
import { brandLine } from '../brands/brand-line.ts'
import { brands } from '../brands/brands.ts'
import { makeBrand } from '../brands/make-brand.ts'
import { useBrand } from '../brands/use-brand.ts'
import type { DrawCard } from '../life/draw-order.ts'
import { dirOf } from '../store/folders.ts'
import { targetOf } from '../store/references.ts'
import { versionCard } from './answers.ts'

export interface BrandInput {
  action?: 'list' | 'make' | 'use' | 'update'
  project?: string
  name?: string
  /** Those that a made brand takes. */
  assets?: string[]
}

/** Lists the brand kits, makes one from a design, or gives a design one. */
export function brandIn({ action, project, name, assets }: BrandInput): DrawCard {
  if (!action || action === 'list') return listBrands()
  if (!project) throw badInput('Say which design.')
  const { pr } = targetOf(project)
  const open = `#/design/${pr.id}/system`
  if (action === 'make') {
    const { brand, fresh, v } = makeBrand(pr, present({ name, assets }))
    const summary = fresh
      ? `Made the brand ${brand} from ${pr.name}`
      : `The brand ${brand} is ${pr.name}’s system now`
    return { summary, made: [], open, data: present({ brand, version: v?.n }) }
  }

  const used = brandLine(dirOf(pr))
  const which = action === 'update' ? (used?.name ?? name) : name
  if (!which) {
    throw badInput(action === 'update' ? `${pr.name} uses no brand.` : 'Say which brand.')
  }
  if (action === 'update' && used && !used.changed) {
    return { summary: `${pr.name} has the brand ${which} as it is`, made: [], open }
  }
  const version = useBrand(pr, which, action === 'update')
  if (version) return versionCard(version, '/system')
  return { summary: `${pr.name} has the brand ${which} already`, made: [], open }
}

function listBrands(): DrawCard {
  const all = brands()
  const names = all.map(({ name }) => name).join(', ')
  const summary = names ? `${count(all.length, 'brand')}: ${names}` : 'No brands yet'
  return { summary, made: [], data: { brands: all } }
}
