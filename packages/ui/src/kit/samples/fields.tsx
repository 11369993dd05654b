import { useState } from 'react'
import { Field } from '../field.tsx'
import { PathField } from '../path-field.tsx'
import { Search } from '../search.tsx'
import { Select } from '../select.tsx'
import { nothing } from './nothing.ts'

export const FIELDS = { Field: Fields, PathField: Paths, Search: Searches, Select: Selects }

function Fields() {
  const [name, setName] = useState('Ann')
  const [notes, setNotes] = useState('')
  return (
    <>
      <Field label="Name" value={name} onChange={setName} onEnter={nothing} />
      <Field
        label="Anthropic key"
        secret
        value="sk-ant-0000"
        onChange={nothing}
        wrong="Anthropic doesn’t know this key."
      />
      <Field
        label="Notes"
        long
        value={notes}
        onChange={setNotes}
        placeholder="What it should know of you"
        line="Read before each answer."
      />
      <Field label="Address" value="http://localhost:1234" on={false} onChange={nothing} />
    </>
  )
}

function Paths() {
  const [place, setPlace] = useState('')
  return (
    <PathField
      label="Where it goes"
      value={place}
      onChange={setPlace}
      placeholder="~/projects/shop"
      line="Nothing is moved."
    />
  )
}

function Searches() {
  const [words, setWords] = useState('')
  return (
    <>
      <Search value={words} onChange={setWords} placeholder="Find a chat" />
      <Search value="lisbon" onChange={nothing} />
    </>
  )
}

function Selects() {
  const [often, setOften] = useState('day')
  return (
    <Select
      label="How often"
      value={often}
      options={[
        { value: 'hour', label: 'Every hour' },
        { value: 'day', label: 'Once a day' },
      ]}
      onChange={setOften}
    />
  )
}
