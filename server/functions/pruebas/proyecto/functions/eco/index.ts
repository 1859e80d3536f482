// Echoes a request's body with status 207 and reports its method, path and query in `x-pedido`;
// OPTIONS gets an empty 204.
Deno.serve((peticion) => {
  const { pathname, search } = new URL(peticion.url)
  const headers = {
    'access-control-allow-origin': 'http://tienda.test',
    'content-type': 'text/html',
    'x-pedido': `${peticion.method} ${pathname}${search}`,
  }
  if (peticion.method === 'OPTIONS') return new Response(null, { status: 204, headers })
  return new Response(peticion.body, { status: 207, headers })
})
