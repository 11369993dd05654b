{
  const { React, renderToStaticMarkup, pending } = globalThis.__R

  /** As they are sent, with all that is escaped. */
  const MOST_LETTERS = 15_000_000

  const messageOf = (error) => {
    try {
      return String(error?.message ?? error).slice(0, 10_000)
    } catch {
      return 'something without a message'
    }
  }

  // Anything can be thrown, and reading it can run code: that too has to happen here.
  globalThis.__begin = (work) => {
    try {
      work()
    } catch (error) {
      throw new Error(messageOf(error))
    }
  }

  // Only text may leave: whether the screen still waits for something, and what it drew or threw.
  globalThis.__answer = (work) => {
    pending.clear()
    let said
    try {
      said = `drew:${work()}`
      if (JSON.stringify(said).length > MOST_LETTERS)
        throw new Error('it draws more than a page can hold.')
    } catch (error) {
      said = `threw:${messageOf(error)}`
    }
    return `${pending.size > 0 ? 'waits' : 'done'}:${said}`
  }

  globalThis.__render = (id, state) =>
    renderToStaticMarkup(React.createElement(globalThis.__screen(id), state ? { state } : {}))

  globalThis.__examples = (name) => {
    const { components } = globalThis.__S
    const module = Object.hasOwn(components, name) && components[name]
    if (!module) throw new Error(`There is no component ${name}.`)
    const component = module[name] ?? module.default
    if (typeof component !== 'function') {
      throw new Error(`${name} exports no component called ${name}.`)
    }
    const { examples } = module
    const shownExamples = Array.isArray(examples) && examples.length > 0 ? examples : [{}]
    return JSON.stringify(
      shownExamples.map((example) => {
        const called = String(example.name ?? name)
        try {
          const html = renderToStaticMarkup(React.createElement(component, example.props))
          return { name: called, html }
        } catch (error) {
          return { name: called, html: '', error: messageOf(error) }
        }
      }),
    )
  }
}
