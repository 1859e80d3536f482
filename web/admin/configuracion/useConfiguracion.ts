import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import type { AjustesPedidos, CambiosDeAjustes } from '@/admin/configuracion/AjustesPedidos.ts'
import { leerAjustesPedidos, leerCierreDelDia } from '@/admin/configuracion/leerConfiguracion.ts'
import { hoyDePedidos } from '@/admin/horario/hoyDePedidos.ts'
import { cambiarFila } from '@/core/backend/filas.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { listaConCambios } from '@/core/colecciones/cambios.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { leerEstorbosDelSitio } from '@/core/empresa/estorbosDelSitio.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { avisar } from '@/ui/avisos.tsx'

/** Controls that are saved together. */
type GrupoDeAjustes = 'horario' | 'domicilio' | 'switch'

/** The branch's settings, for the cards that show and change them. */
export interface GuardadoDeAjustes {
  readonly ajustes: AjustesPedidos
  /** Says what happened, and whether they are saved. */
  readonly guardarAjustesSucursal: (
    cambios: CambiosDeAjustes,
    grupo: GrupoDeAjustes,
    exito: string,
  ) => Promise<boolean>
  readonly guardando: GrupoDeAjustes | null
  /** Why the last attempt to save failed. */
  readonly error: string | null
}

export function useConfiguracion() {
  // The branch and not only its id: its zone says which day today is.
  const { currentBranch, loading: buscandoSucursal } = useBranch()
  const sucursal = currentBranch?.id ?? null
  const cache = useQueryClient()
  const clave = ['ajustes-pedidos', sucursal]
  const { datos, falla, cargar } = useLectura({
    clave,
    leer: () => leerAjustesPedidos(sucursal ?? ''),
    activa: sucursal !== null,
  })
  const { datos: cierreHoy } = useLectura({
    clave: ['cierre-de-hoy', sucursal, hoyDePedidos()],
    leer: () => leerCierreDelDia(sucursal ?? '', hoyDePedidos()),
    activa: sucursal !== null,
  })
  const { datos: estorbos = [] } = useLectura({
    // Asked again after each change of what the site is told to do.
    clave: ['estorbos-del-sitio', sucursal, datos?.web_enabled, datos?.delivery_enabled],
    leer: () => leerEstorbosDelSitio(sucursal ?? ''),
    activa: Boolean(datos),
    cadaMs: 60_000,
  })
  const [guardando, setGuardando] = useState<GrupoDeAjustes | null>(null)
  const [error, setError] = useState<string | null>(null)

  const sinLeer = falla && datos === undefined
  useEffect(() => {
    if (sinLeer) avisar.error('No se pudo cargar la configuración')
  }, [sinLeer])

  const guardarAjustesSucursal: GuardadoDeAjustes['guardarAjustesSucursal'] = async (
    cambios,
    grupo,
    exito,
  ) => {
    if (!datos) return false
    setGuardando(grupo)
    setError(null)
    if (cambios.web_schedule_days) {
      // Somebody else may have closed another day since this was read.
      const ahora = await leerAjustesPedidos(sucursal ?? '').catch(() => null)
      const [suyos, leidos] = [ahora?.web_schedule_days ?? datos.web_schedule_days, datos.web_schedule_days]
      const dias = listaConCambios(suyos, cambios.web_schedule_days, leidos, (dia) => [dia, ''])
      cambios = { ...cambios, web_schedule_days: dias }
    }
    const fallo = await cambiarFila('business_settings', datos, cambios)
    setGuardando(null)
    if (fallo) {
      const descripcion = mensajeDeError(fallo)
      setError(descripcion)
      avisar.error('No se pudo guardar', { descripcion })
      // Perhaps only the answer got lost: a switch that stayed where it was would then say the opposite of what holds.
      void cargar()
      return false
    }
    // A reading on its way would bring back the old state.
    await cache.cancelQueries({ queryKey: clave })
    cache.setQueryData<AjustesPedidos | null>(clave, (actuales) => actuales && { ...actuales, ...cambios })
    // With the hours changes which day is served.
    void cache.invalidateQueries({ queryKey: ['servicio', sucursal] })
    avisar.exito(exito)
    return true
  }

  return {
    // Without any open branch there is nothing to wait for, and what holds for the whole restaurant can still be set.
    cargando: buscandoSucursal || (sucursal !== null && datos === undefined && !falla),
    falla,
    cierreHoy,
    estorbos,
    guardado: datos ? { ajustes: datos, guardarAjustesSucursal, guardando, error } : null,
  }
}
