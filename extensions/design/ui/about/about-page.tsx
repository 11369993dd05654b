import { useState } from 'react'
import { Btn, Field, go, Head, Label, PathField, Press, Seg, Select, useRead } from '#packages/ui'
import type { DesignDetail } from '../../engine/types/views.ts'
import { Picture } from '../live/picture.tsx'
import { place } from '../places.ts'
import { changesDesign, type OpenDesign, pathOf } from '../views.ts'
import { AddReference } from './add-reference.tsx'

export interface AboutChoices {
  /** The person’s Code projects. */
  projects: { id: string; name: string }[]
  designs: { id: string; name: string }[]
}

/** What the design is for, and what whoever draws it looks at. */
export function AboutPage({ design, open }: { design: DesignDetail; open: OpenDesign }) {
  const { about, id } = design
  const { view: choices } = useRead<AboutChoices>(pathOf(id, 'about', 'choices'), changesDesign)
  const [kind, setKind] = useState(about.kind)
  const [line, setLine] = useState(about.line ?? '')
  const [folder, setFolder] = useState(about.folder ?? '')
  const [project, setProject] = useState(about.project ?? '')
  const post = (body: object) => open.post('about', body)
  const next = {
    kind,
    ...(line.trim() && { line: line.trim() }),
    ...(kind === 'about' && (project ? { project } : folder.trim() && { folder: folder.trim() })),
  }
  return (
    <div className="design-page">
      <Head title={design.name}>
        <Btn kind="quiet sm" onClick={() => go(place(id))}>
          Back to the canvas
        </Btn>
      </Head>
      <header>
        <h1>What is it about?</h1>
        <p className="design-quiet">Whoever draws its screens is told this each time.</p>
      </header>
      <div className="design-form">
        <Seg<'new' | 'about'>
          label="It is"
          value={kind}
          options={[
            { value: 'new', label: 'Something new' },
            { value: 'about', label: 'Something there is' },
          ]}
          onChange={setKind}
        />
        <Field label="In a few words" value={line} onChange={setLine} long />
        {kind === 'about' && (choices?.projects.length ?? 0) > 0 && (
          <Select
            label="A project in Code"
            value={project}
            options={[
              { value: '', label: 'None' },
              ...(choices?.projects ?? []).map((one) => ({ value: one.id, label: one.name })),
            ]}
            onChange={setProject}
          />
        )}
        {kind === 'about' && !project && (
          <PathField label="Or a place on this computer" value={folder} onChange={setFolder} />
        )}
        <div className="design-presses">
          <Press label="Keep it" onPress={() => post({ about: next })} />
        </div>
      </div>
      <section>
        <Label aside={about.refs.length || undefined}>To look at</Label>
        {about.refs.length === 0 && <p className="design-quiet">Nothing yet.</p>}
        <ul className="design-rows">
          {about.refs.map(({ i, kind: its, ref, name, line: words, src }) => (
            <li key={i}>
              {src && (
                <span className="design-thumb">
                  <Picture src={src} />
                </span>
              )}
              <span title={ref}>
                {name}
                <small>{[KINDS[its], words !== name && words].filter(Boolean).join(' · ')}</small>
              </span>
              <Press kind="quiet sm" label="Take it out" onPress={() => post({ drop: [ref] })} />
            </li>
          ))}
        </ul>
        <AddReference choices={choices} onAdd={(reference) => post({ refs: [reference] })} />
      </section>
    </div>
  )
}

const KINDS: Record<string, string> = {
  photo: 'picture',
  folder: 'place',
  project: 'project in Code',
  link: 'link',
  design: 'design',
}
