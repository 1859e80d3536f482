import { useEffect, useState } from 'react'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import { guardarCopia, leerCopia } from '@/builder/ia/borrador/copiaDeBorrador.ts'
import { type FilaMenuIA, filasDeMenuIA, type MenuLeidoPorIA } from '@/menu/importar/FilaMenuIA.ts'
import { marcarDuplicados } from '@/menu/importar/marcarDuplicados.ts'
import { avisar } from '@/ui/avisos.tsx'

type Filas = readonly FilaMenuIA[]

interface MenuLeido {
  /** The dishes that the restaurant has; none when they could not be read. */
  readonly nombres: readonly string[]
  readonly filas: Filas
}

/**
 * The dishes that the generator has read, to be corrected beside those that the restaurant has. This device remembers the
 * corrections, also once they are in the menu: by its old name a dish would be added again.
 */
export function useMenuLeido(api: ApiSitioIA, menu: MenuLeidoPorIA | undefined, borrador: string) {
  const [leido, setLeido] = useState<MenuLeido | null>(null)
  useEffect(() => {
    let vigente = true
    async function abrir(): Promise<void> {
      const nombres = await api.nombresProductos().catch(() => null)
      if (!vigente) return
      if (!nombres) avisar.error('No pudimos leer tu menú actual; revisa los repetidos a mano.')
      const filas = corregidas(borrador, menu, nombres ?? []) ?? filasDeMenuIA(menu ?? {}, nombres ?? [])
      setLeido({ nombres: nombres ?? [], filas })
    }
    void abrir()
    return () => {
      vigente = false
    }
  }, [api, menu, borrador])

  function cambiar(cambio: (filas: Filas) => Filas): void {
    if (!leido) return
    const filas = marcarDuplicados(cambio(leido.filas), leido.nombres)
    setLeido({ ...leido, filas })
    guardarCopia(borrador, 'menu', { menu, filas })
  }
  return { filas: leido?.filas ?? null, cambiar }
}

/** The rows as somebody left them here; null when there are none, or when they are of another menu. */
function corregidas(
  borrador: string,
  menu: MenuLeidoPorIA | undefined,
  nombres: readonly string[],
): Filas | null {
  const copia = leerCopia(borrador, 'menu') as { readonly menu?: unknown; readonly filas: Filas } | null
  if (!copia || JSON.stringify(copia.menu) !== JSON.stringify(menu)) return null
  return marcarDuplicados(copia.filas, nombres).map((fila, i) =>
    // In the menu since: an import got that far.
    fila.duplicado === 'existente' && copia.filas[i]?.duplicado !== 'existente'
      ? { ...fila, incluir: false }
      : fila,
  )
}
