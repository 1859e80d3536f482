import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { filtroEmpresa } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { leerCifras, leerContactos, leerPagina } from '@/ordering/clientes/leerClientes.ts'
import type { VistaDelLibro } from '@/ordering/clientes/vistaDelLibro.ts'
import { avisar } from '@/ui/avisos.tsx'

const CLAVE = 'libro-de-clientes'

/**
 * A page of the restaurant's customers, how many there are, and on demand where all of them can be written to. It follows what
 * changes in the book.
 */
export function useLibroDeClientes(vista: VistaDelLibro, pagina: number, conContactos: boolean) {
  const { pestana, segmento } = vista
  const {
    datos,
    atrasados: deOtraVista,
    falla: sinLista,
  } = useLectura({
    clave: [CLAVE, 'pagina', vista, pagina],
    leer: () => leerPagina(vista, pagina),
    seguida: true,
  })
  const {
    datos: cifras,
    atrasados: deOtroGrupo,
    falla: sinCifras,
  } = useLectura({
    clave: [CLAVE, 'cifras', pestana, segmento],
    leer: () => leerCifras(pestana, segmento),
    seguida: true,
  })
  const { datos: contactos, falla: sinContactos } = useLectura({
    clave: [CLAVE, 'contactos', vista],
    leer: () => leerContactos(vista),
    // Thousands of addresses for each letter of a search would keep its list waiting on a slow line.
    activa: conContactos && !deOtraVista,
  })
  const falla = sinLista || sinCifras || sinContactos
  useEffect(() => {
    if (falla) avisar.error('Error', { descripcion: 'No se pudieron cargar los clientes' })
  }, [falla])

  const cache = useQueryClient()
  const releer = () => void cache.invalidateQueries({ queryKey: [CLAVE] })
  const { company } = useTenant()
  useRealtimeSubscription(['customers'], releer, 'clientes-realtime', {
    filtro: filtroEmpresa(company?.id),
    activo: company !== null,
  })
  // What another search found stands in for a moment. That it found nobody, or what stays while the line is dead, would be wrong.
  const lista = deOtraVista && (sinLista || datos?.total === 0) ? undefined : datos
  const grupo = deOtroGrupo && sinCifras ? undefined : cifras
  return { lista, cifras, grupo, atrasados: deOtraVista || deOtroGrupo, contactos, falla, releer }
}
