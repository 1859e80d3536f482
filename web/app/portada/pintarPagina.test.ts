import { expect, test } from 'vitest'
import { pintarPagina } from '@/app/portada/pintarPagina.tsx'

const html =
  '<html lang="es"><head><title>Tavrix</title><meta name="description" content="Otra" /></head><body><div id="root"></div></body>'
const servir = (contenido: unknown, ruta = '/', deLaPagina: object = {}) =>
  pintarPagina(html, ruta, {
    host: 'demo.tavrix.mx',
    empresa: { id: 'e1', slug: 'demo', name: 'Comal', branding: { primary_color: '#ff0000' } } as {
      id: string
    },
    contenido,
    ...deLaPagina,
    momento: 1,
  })
const conTitulo = (titulo: string) => ({
  sitio: { tema: { id: 'casual', modo: 'claro' }, secciones: [{ id: 'h', tipo: 'hero', datos: { titulo } }] },
})

test('the home arrives drawn, in the design of its restaurant or in its colours', () => {
  const pagina = servir(conTitulo('Aquí se cena'))
  expect(pagina).toMatch(/<h1[^>]*>Aquí se cena<\/h1>/)
  expect(pagina).toContain('data-sitio-tema="casual"')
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
  const noticia = 'Envío a domicilio <strong>gratis</strong> en compras mayores a $250'
  expect(servir(null, '/menu', carta(0))).toContain(noticia)
  expect(servir(null, '/menu', carta(30))).not.toContain(noticia)
})

test('texts of the restaurant stay texts', () => {
  const titulo = `</script><script>robar()</script> $& $'`
  const pagina = servir(conTitulo(titulo))
  expect(pagina).not.toContain('<script>robar')
  const datos = /<script type="application\/json"[^>]*>(.*?)<\/script>/.exec(pagina)?.[1] ?? ''
  expect(JSON.parse(datos).contenido).toEqual(conTitulo(titulo))
})

test('a page tells its name before any script has run', () => {
  const pagina = servir({ seo: { description: 'Tacos "al carbón"' } }, '/menu')
  expect(pagina).toContain('<title>Menú | Comal</title>')
  expect(pagina).toContain('<link rel="canonical" href="https://demo.tavrix.mx/menu" />')
  expect(pagina.match(/name="description"/g)).toHaveLength(1)
  expect(servir({ seo: { description: 'Tacos "al carbón"' } }, '/mi-cuenta')).toContain(
    'Tacos &quot;al carbón&quot;',
  )
  const platillo = { id: 'p1', slug: 'al-pastor', name: 'Taco al pastor', description: 'Del trompo' }
  const deTaco = servir(null, '/producto/p1', { platillo })
  for (const escrito of ['<title>Taco al pastor | Comal<', '"Del trompo"', 'mx/producto/al-pastor"']) {
    expect(deTaco).toContain(escrito)
  }
  const sucursales = [{ slug: 'centro', name: 'Centro', pagina: { estado: 'Puebla' } }]
  expect(servir(null, '/sucursales', { sucursales })).toContain('"Encuéntranos en Centro:')
  const deCentro = servir(null, '/sucursales/otro/centro', { sucursales })
  expect(deCentro).toContain('<title>Comal — Centro<')
  expect(deCentro).toContain('mx/sucursales/puebla/centro"')
})
