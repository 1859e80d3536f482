import type { CategoriaIA, PlatilloIA } from '../_comun/BorradorIA.ts'
import { dineroDe } from '../_comun/paises.ts'

/**
 * A menu with its prices in full: in Bogotá "Ajiaco 32" means 32.000 pesos. Nobody sells a dish for less than what a Mexican
 * peso buys, and where no cents go round half a peso is no price at all.
 */
export function enMiles(categorias: readonly CategoriaIA[], moneda: string): readonly CategoriaIA[] {
  const { decimales, redondo } = dineroDe(moneda)
  if (decimales > 0) return categorias
  const minimo = redondo / 100
  const cuantos = (si: (precio: number) => boolean) =>
    categorias.flatMap(({ platillos }) => platillos).filter(({ precio }) => precio && si(precio)).length
  // Where most leave the thousands out, "Malbec 220" does, too.
  const enCorto = cuantos((precio) => precio < minimo) > cuantos((precio) => precio >= 1000)
  const completo = (platillo: PlatilloIA): PlatilloIA => {
    const { precio, confianza } = platillo
    if (!precio || precio >= (enCorto ? 1000 : minimo)) return platillo
    return {
      ...platillo,
      precio: Math.round(precio * 1000),
      confianza: confianza === 'alta' ? 'media' : confianza,
    }
  }
  return categorias.map((categoria) => ({ ...categoria, platillos: categoria.platillos.map(completo) }))
}
