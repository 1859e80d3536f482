/*
 * Checks the pages that the server draws for a restaurant's site, by searching the finished HTML
 * as text. Most tests go through `servir`, which finds the place of an address with `lugarDe` and
 * hands it to `pintarPagina` along with the same data. The cases cover what can be read before
 * scripts run, what the head says, what data goes along for the client, and what is drawn when
 * something is missing.
 */
import { expect, test } from 'vitest'
import { lugarDe, pintarPagina, pintarSinRestaurante } from '@/app/portada/pintarPagina.tsx'
import { clavesRecordadas } from '@/core/local/memoriaDeEquipo.ts'
import { recordarPedidoDeInvitado } from '@/ordering/historial/pedidosDeInvitado.ts'
import { guardarCarrito } from '@/site/carrito/carritoGuardado.ts'

/**
 * Carries the marks at which the page is filled in: `<html`, `</head>` and the root element. The
 * description "Otra" is there to be replaced, so finding it later means that the head was left as
 * it was.
 */
const html =
  '<html lang="es"><head><title>Tavrix</title><meta name="description" content="Otra" /><meta name="robots" content="index, follow" /></head><body><div id="root"></div></body>'
const servir = (contenido: unknown, ruta = '/', deLaPagina: object = {}) => {
  // `deLaPagina` is spread after `contenido` and may add or override data, but `momento` stays 1.
  // The website in `contact` differs from the host on purpose of the address checks below:
  // canonical links must use the host.
  const servida = {
    host: 'demo.tavrix.mx',
    empresa: {
      id: 'e1',
      slug: 'demo',
      name: 'Comal',
      branding: { primary_color: '#ff0000' },
      contact: { website: 'https://redes.test/comal' },
    } as {
      id: string
    },
    contenido,
    ...deLaPagina,
    momento: 1,
  }
  return pintarPagina(html, lugarDe(ruta, servida), servida)
}
/**
 * The smallest design with something to show: a light theme and one hero section.
 */
const conTitulo = (titulo: string) => ({
  sitio: { tema: { id: 'casual', modo: 'claro' }, secciones: [{ id: 'h', tipo: 'hero', datos: { titulo } }] },
})

test('the home arrives drawn, in the design of its restaurant or in its colours', () => {
  const pagina = servir(conTitulo('Aquí se cena'))
  expect(pagina).toMatch(/<h1[^>]*>Aquí se cena<\/h1>/)
  expect(pagina).toContain('data-sitio-tema="casual"')
  // Without a design the brand colour is used, and #ff0000 is hue 0, saturation 100% and lightness
  // 50%.
  expect(servir(null)).toContain('--primary: 0 100% 50%')
  expect(servir(null, '/menu')).not.toContain('<h1')
  // A site without a design is dark from its first paint.
  expect(
    [null, conTitulo('Hola')].map((diseno) => servir(diseno).includes('<html data-sitio-modo="oscuro"')),
  ).toEqual([true, false])
})

test('every page begins with the news that orders are brought for nothing', () => {
  const carta = (delivery_fee: number) => ({
    carta: {
      ...{ categorias: [], platillos: [], ofertas: [], banners: [] },
      sucursales: [{ id: 's1', ajustes: { delivery_fee, delivery_min_order: 250, envio_gratis: true } }],
    },
  })
  // Both menus have `envio_gratis` set and the same minimum of 250. Only the fee differs, so a fee
  // of 30 alone must be enough to keep the notice away.
  const noticia = 'Envío a domicilio <strong>gratis</strong> en compras mayores a $250'
  expect(servir(null, '/menu', carta(0))).toContain(noticia)
  expect(servir(null, '/menu', carta(30))).not.toContain(noticia)
})

test('a menu that is too long to go along begins drawn, and the client asks for all of it', () => {
  const platillo = {
    id: 'p1',
    slug: 'taco',
    name: 'Taco',
    price: 20,
    category_id: 'c1',
    no_disponible_en: [],
  }
  const principio = {
    ...{ categorias: [{ id: 'c1', name: 'Tacos' }], platillos: [platillo], ofertas: [], banners: [] },
    sucursales: [{ id: 's1', ajustes: { web_enabled: true } }],
  }
  // Cuts the page where its data begins. The dish has to be in the drawn part and absent from the
  // data, where `soloPrincipio` tells the client that the menu is incomplete.
  const [vista, datos] = servir(null, '/menu', { principio }).split('id="pagina-servida"')
  expect(vista).toContain('href="/producto/taco"')
  expect(vista).toContain('href="#cat-c1"')
  expect(datos).not.toContain('Taco')
  expect(datos).toContain('"soloPrincipio":true')
})

test('texts of the restaurant stay texts', () => {
  // `$&` and `$'` have a meaning in the replacement text of `replace`, and a closing script tag
  // would end the data early.
  const titulo = `</script><script>robar()</script> $& $'`
  const pagina = servir(conTitulo(titulo))
  expect(pagina).not.toContain('<script>robar')
  const datos = /<script type="application\/json"[^>]*>(.*?)<\/script>/.exec(pagina)?.[1] ?? ''
  // Every `<` travels as an escape within the JSON, and parsing must give back exactly the text
  // that went in.
  expect(JSON.parse(datos).contenido).toEqual(conTitulo(titulo))
})

test('a page tells its name before any script has run', () => {
  const pagina = servir({ seo: { description: 'Tacos "al carbón"' } }, '/menu')
  expect(pagina).toContain('<title>Menú | Comal</title>')
  expect(pagina).toContain('<link rel="canonical" href="https://demo.tavrix.mx/menu" />')
  // One match means that the description took the place of the old one and was not added beside
  // it.
  expect(pagina.match(/name="description"/g)).toHaveLength(1)
  expect(servir({ seo: { description: 'Tacos "al carbón"' } }, '/mi-cuenta')).toContain(
    'Tacos &quot;al carbón&quot;',
  )
  const platillo = { id: 'p1', slug: 'al-pastor', name: 'Taco al pastor', description: 'Del trompo' }
  // Asked for by its id, the dish still names its address by slug, so both addresses share one
  // canonical link.
  const deTaco = servir(null, '/producto/p1', { platillo })
  for (const escrito of ['<title>Taco al pastor | Comal<', '"Del trompo"', 'mx/producto/al-pastor"']) {
    expect(deTaco).toContain(escrito)
  }
  const sucursales = [{ slug: 'centro', name: 'Centro', pagina: { estado: 'Puebla' } }]
  expect(servir(null, '/sucursales', { sucursales })).toContain('"Encuéntranos en Centro:')
  const deCentro = servir(null, '/sucursales/puebla/centro', { sucursales })
  expect(deCentro).toContain('<title>Comal — Centro<')
  expect(deCentro).toContain('mx/sucursales/puebla/centro"')
  // Whatever site the restaurant names as its own.
  expect(deCentro).toContain('"url":"https://demo.tavrix.mx/sucursales/puebla/centro"')
})

test.each([
  ['/nosotros/', 'Lo que nos caracteriza'],
  ['/privacidad', 'Tus derechos ARCO'],
  ['/contacto', 'Escríbenos o visítanos'],
  ['/promociones', 'Ofertas vigentes'],
  ['/sucursales', 'Ven a vernos'],
  ['/sucursales/puebla/centro', 'En esta sucursal'],
  ['/producto/al-pastor', 'Nota para la cocina'],
  ['/club', 'te regresamos el 8'],
  ['/pedido/llave-secreta', 'aria-label="Cargando"'],
])('%s can be read, and left by its tabs, before any script has run', (ruta, texto) => {
  // All addresses get the same data, and each page picks what it needs: `pct_base` 8, for
  // instance, becomes the "te regresamos el 8" of the club.
  const pagina = servir(null, ruta, {
    platillo: {
      id: 'p1',
      slug: 'al-pastor',
      name: 'Taco',
      price: 20,
      price_before: null,
      no_disponible_en: [],
    },
    sucursales: [{ slug: 'centro', name: 'Centro', pagina: { estado: 'Puebla' } }],
    club: { activo: true, pct_base: 8, dias_dobles: [] },
  })
  // Leaves out the data script, so that a text which is merely sent along does not count as drawn.
  const vista = pagina.slice(pagina.indexOf('id="primera-vista"'), pagina.indexOf('id="pagina-servida"'))
  expect(vista).toContain(texto)
  expect(vista).toMatch(/<a [^>]*href="\/mis-pedidos"/)
  // Content at zero opacity would wait for a script to show it. The key of an order must not
  // appear either, which holds because `lugarDe` answers with the route's pattern.
  expect(vista).not.toMatch(/opacity:0|llave-secreta/)
  // It would count nothing yet.
  expect(vista).not.toMatch(/"Agregar uno"(?! disabled)/)
  expect(pagina).toContain('content="index')
  expect(pagina).not.toContain('"Otra"')
})

test.each([
  ['/pos', 'auth-token', 'name="password"'],
  ['/entrar', 'auth-token', 'name="telefono"'],
  ['/registro', 'auth-token', 'name="nombre"'],
  ['/checkout', 'cart|pedidos-de-invitado', 'Tu carrito está vacío'],
])('%s is drawn for those of whom their browser keeps nothing', (ruta, sin, texto) => {
  const pagina = servir(null, ruta)
  expect(pagina).toContain(`data-sin="${sin}"`)
  // Searches from the block for newcomers onwards. If that block were absent, `slice(-1)` would
  // leave one character and the check would fail.
  expect(pagina.slice(pagina.indexOf('in-data-conocido:hidden'))).toContain(texto)
  // The browser itself would put a password into the address.
  expect(pagina).not.toMatch(/<form (?!method="dialog")/)
})

test('nobody who has put a dish into his cart is told that it is empty', () => {
  guardarCarrito([])
  recordarPedidoDeInvitado('p1', 'llave')
  const sin = /data-sin="([^"]*)"/.exec(servir(null, '/checkout'))?.[1]
  const claves = clavesRecordadas('tavrix-')
  // With no keys the loop below would pass without checking anything.
  expect(claves).toHaveLength(2)
  // The key names must end as `data-sin` says, so renaming a stored key means changing the page's
  // list too. The brackets keep the `|` from splitting the whole pattern.
  for (const clave of claves) expect(clave).toMatch(new RegExp(`-(${sin})$`))
})

test('links to a branch from before its country had pages of its own lead to it', () => {
  const servida = {
    host: 'x',
    momento: 1,
    contenido: null,
    empresa: { id: 'e1', slug: 'comal', name: 'Comal', country: 'CO', currency: 'COP' } as { id: string },
  }
  const sucursales = [{ slug: 'centro', name: 'Centro', pagina: {} }]
  // The country's code stands in for a state that the branch lacks. Old `mx` links and other
  // capitals still reach it, while an unknown branch falls back to the list and is marked as
  // missing.
  const lugares = ['/sucursales/mx/centro', '/Sucursales/co/centro', '/sucursales/mx/otra'].map((ruta) =>
    lugarDe(ruta, { ...servida, sucursales }),
  )
  expect(lugares).toEqual([
    { ruta: '/sucursales/co/centro', falta: false },
    { ruta: '/sucursales/co/centro', falta: false },
    { ruta: '/sucursales', falta: true },
  ])
})

test.each([
  ['/inventada', 'Esta página no existe'],
  ['/producto/de-otro', 'Platillo no disponible'],
  ['/sucursales/puebla/de-otro', 'Ven a vernos'],
])('%s says that nothing is there, to people and to search engines', (ruta, texto) => {
  const pagina = servir(null, ruta, { platillo: null, sucursales: [] })
  expect(pagina).toContain(texto)
  expect(pagina).toContain('name="robots" content="noindex')
})

test('a host without a restaurant says so', () => {
  const pagina = pintarSinRestaurante(html)
  // The `s` flag lets the dots run across line breaks, and the pattern also fixes the order:
  // title, robots, heading.
  expect(pagina).toMatch(/<title>Restaurante no encontrado<.*noindex.*<h1[^>]*>Restaurante no encontrado</s)
})
