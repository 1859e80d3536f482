import { useEffect, useState } from 'react'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import { type FilaMenuIA, filasDeMenuIA, type MenuLeidoPorIA } from '@/menu/importar/FilaMenuIA.ts'
import { marcarDuplicados } from '@/menu/importar/marcarDuplicados.ts'
import { avisar } from '@/ui/avisos.tsx'

interface MenuLeido {
  /** The dishes that the restaurant has; none when they could not be read. */
  readonly nombres: readonly string[]
  readonly filas: readonly FilaMenuIA[]
}

/** The dishes that the generator has read, to be corrected beside those that the restaurant has. */
export function useMenuLeido(api: ApiSitioIA, menu: MenuLeidoPorIA | undefined) {
  const [leido, setLeido] = useState<MenuLeido | null>(null)
  useEffect(() => {
    let vigente = true
    async function abrir(): Promise<void> {
      const nombres = await api.nombresProductos().catch(() => null)
      if (!vigente) return
      if (!nombres) avisar.error('No pudimos leer tu menú actual; revisa los repetidos a mano.')
      setLeido({ nombres: nombres ?? [], filas: filasDeMenuIA(menu ?? {}, nombres ?? []) })
    }
    void abrir()
    return () => {
      vigente = false
    }
  }, [api, menu])

  const cambiar = (cambio: (filas: readonly FilaMenuIA[]) => readonly FilaMenuIA[]) =>
    setLeido((antes) => antes && { ...antes, filas: marcarDuplicados(cambio(antes.filas), antes.nombres) })
  return { filas: leido?.filas ?? null, cambiar }
}
