// Sends the active tab one step back in its history.
globalThis.volver = async () => {
  const [pestana] = await chrome.tabs.query({ active: true })
  await chrome.tabs.goBack(pestana.id)
}
