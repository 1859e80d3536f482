/*
 * Checks that the server can serve the fonts which both catalogues ask for. Each catalogue query
 * is handed to the server's own functions, and the resulting sheet must name each family and point
 * to files that exist.
 */
import { expect, test, vi } from 'vitest'
import { ESTILOS_SITIO } from '@/core/tema/estilosSitio.ts'
import { FUENTES_SITIO } from '@/core/tema/fuentesSitio.ts'

// Not imported by name: the client's types know nothing of Node.
const { hojaDeFuentes, archivoDeFuente, conLetrasDeMientras, existsSync } = {
  ...(await vi.importActual<{
    hojaDeFuentes: (consulta: URLSearchParams) => Promise<string>
    archivoDeFuente: (camino: string) => string | null
  }>('../../../server/fuentes/hojaDeFuentes.ts')),
  ...(await vi.importActual<{ conLetrasDeMientras: (pagina: string) => string }>(
    '../../../server/fuentes/letrasDeMientras.ts',
  )),
  ...(await vi.importActual<{ existsSync: (ruta: string) => boolean }>('node:fs')),
}

test.each([
  // The client has Inter itself.
  ...Object.values(FUENTES_SITIO).flatMap(({ nombre, google }) =>
    nombre === 'Inter' ? [] : `family=${google}`,
  ),
  ...Object.values(ESTILOS_SITIO).flatMap(({ googleFonts }) => googleFonts?.split('?').slice(1) ?? []),
])('the server has %s', async (consulta) => {
  // Parsing turns `+` into a space, so `Playfair+Display:wght@400..800` yields the name `Playfair
  // Display`.
  const pedido = new URLSearchParams(consulta)
  const hoja = await hojaDeFuentes(pedido)
  // A style's query can hold several families, as that of `casual` does.
  for (const familia of pedido.getAll('family')) {
    const nombre = familia.split(':')[0]
    expect(hoja).toContain(`font-family: "${nombre}"`)
    expect(conLetrasDeMientras(`<style>--letra: '${nombre}'</style>`)).toContain(`'${nombre} como `)
  }
  // Paths are taken without their query; a missing file is reported by its path.
  for (const [, camino = ''] of hoja.matchAll(/url\((.+?)\?/g)) {
    expect(existsSync(archivoDeFuente(camino) ?? ''), camino).toBe(true)
  }
})
