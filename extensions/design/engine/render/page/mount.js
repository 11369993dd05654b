// Runs a screen in the page, which shows why when it can’t.
globalThis.__mount = (id, state) => {
  const { React, client } = globalThis.__R
  const root = document.getElementById('root')
  const tell = (error) => {
    root.textContent = error?.message ?? error
  }
  try {
    const screen = React.createElement(globalThis.__screen(id), state ? { state } : {})
    client.createRoot(root, { onUncaughtError: tell }).render(screen)
  } catch (error) {
    tell(client.failed ?? error)
  }
}
