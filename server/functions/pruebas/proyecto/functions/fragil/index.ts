// Misbehaves as the request's text tells it: it throws at once or later, spins without end, fills
// memory, or passes the work to `hacerAparte`. Other texts get 'bien'.
Deno.serve(async (peticion) => {
  const hacer = await peticion.text()
  if (hacer === 'fallar') throw new Error('falla')
  if (hacer === 'fallar después') setTimeout(() => Promise.reject(new Error('falla tardía')))
  while (hacer === 'no soltar');
  const glotonería: number[][] = []
  while (hacer === 'acaparar') glotonería.push(new Array(100_000).fill(Math.random()))
  const fuera: Uint8Array[] = []
  while (hacer === 'inflar') {
    fuera.push(new Uint8Array(20_000_000))
    // The pause lets other events run between two buffers, unlike the loops above.
    await new Promise((seguir) => setTimeout(seguir, 20))
  }
  if (hacer.startsWith('aparte')) {
    const modulo = new URL('desdoblar.ts', import.meta.url).href
    const datos = new TextEncoder().encode(hacer)
    return new Response(String(await hacerAparte?.({ modulo, datos, casa: 'x' }).catch(() => 'demasiado')))
  }
  return new Response('bien')
})
