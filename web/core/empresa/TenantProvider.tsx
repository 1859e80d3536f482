import { type ReactNode, useCallback, useEffect, useLayoutEffect, useMemo, useState } from 'react'
import { useLocation } from 'react-router'
import { PantallaSinConexionLarga } from '@/core/conexion/PantallaSinConexionLarga.tsx'
import { actualizarEmpresaEnPermiso } from '@/core/conexion/permisoGuardado.ts'
import { useAlVolverLaRed } from '@/core/conexion/useAlVolverLaRed.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { claveDeHost } from '@/core/direccion/claveDeHost.ts'
import { enAppNativa } from '@/core/direccion/enAppNativa.ts'
import { escucharEnlacesNativos } from '@/core/direccion/escucharEnlacesNativos.ts'
import {
  fijarEmpresaActual,
  localeEmpresa,
  monedaEmpresa,
  nombreClubLealtad,
} from '@/core/empresa/empresaActual.ts'
import { ElegirRestaurante } from '@/core/empresa/proveedor/ElegirRestaurante.tsx'
import {
  empresaDeLaPagina,
  enPos,
  esperaALaPersona,
  vistaDeLaPagina,
} from '@/core/empresa/proveedor/empresaDeLaPagina.ts'
import { PantallaRestauranteNoEncontrado } from '@/core/empresa/proveedor/PantallaRestauranteNoEncontrado.tsx'
import { PantallaSinRespuesta } from '@/core/empresa/proveedor/PantallaSinRespuesta.tsx'
import { useEmpresaDelHost } from '@/core/empresa/proveedor/useEmpresaDelHost.ts'
import { useEmpresaPropia } from '@/core/empresa/proveedor/useEmpresaPropia.ts'
import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { ContextoEmpresa } from '@/core/empresa/useTenant.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { aplicarMarcaEmpresa } from '@/core/tema/aplicarMarcaEmpresa.ts'
import { PaginaCargando } from '@/ui/Cargando.tsx'

/** Finds the restaurant that the page belongs to, and shows what there is to say while there is none. */
export function TenantProvider({ children }: { readonly children: ReactNode }) {
  const { pathname } = useLocation()
  const sesion = useAuth()
  const [host, resolverHost] = useEmpresaDelHost()
  const [propia, cargarPropia] = useEmpresaPropia(sesion)
  const pagina = { ruta: pathname, sesion, host, propia }
  const company = empresaDeLaPagina(pagina)

  const esperando = esperaALaPersona(pagina)
  // A staff screen needs only the person's own restaurant, which may be known while a dead line still hides the host's.
  const buscando = host.estado === 'buscando' && !(enPos(pathname) && company)
  const ocupada = buscando || sesion.loading || esperando
  const [estuvoLista, setEstuvoLista] = useState(false)
  if (!ocupada && !estuvoLista) setEstuvoLista(true)
  // Later loads leave the page standing, except for a staff screen that has no restaurant to work in yet.
  const loading = (ocupada && !estuvoLista) || (esperando && enPos(pathname) && !company)

  const refresh = useCallback(async () => {
    await Promise.all([resolverHost(), cargarPropia()])
  }, [resolverHost, cargarPropia])
  useAlVolverLaRed(refresh)

  // Set while rendering, so that code outside components finds the same restaurant as what is drawn below.
  fijarEmpresaActual(company)
  useLayoutEffect(() => aplicarMarcaEmpresa(company), [company])
  useEffect(escucharEnlacesNativos, [])

  const { sinConexion } = sesion
  const suya = propia?.empresa
  const esSuHost = host.estado === 'encontrada' && host.empresa.id === suya?.id
  useEffect(() => {
    // Noted here and not when the host is resolved: nobody has signed in by then, and there is no permit to note it in.
    if (suya && esSuHost && !sinConexion) actualizarEmpresaEnPermiso(suya, claveDeHost())
  }, [suya, esSuHost, sinConexion])

  const valor = useMemo(
    () => ({
      company,
      branding: company?.branding ?? {},
      contact: company?.contact ?? {},
      timezone: zonaHorariaActiva(),
      locale: localeEmpresa(),
      currency: monedaEmpresa(),
      loyaltyName: nombreClubLealtad(),
      formatMoney: formatearMoneda,
      formatDate: formatearFecha,
      loading,
      refresh,
    }),
    [company, loading, refresh],
  )
  const vista = vistaDeLaPagina(pagina, loading, enAppNativa())
  return <ContextoEmpresa value={valor}>{vista === 'rutas' ? children : PANTALLAS[vista]}</ContextoEmpresa>
}

const PANTALLAS = {
  sinConexionLarga: <PantallaSinConexionLarga />,
  cargando: <PaginaCargando />,
  elegir: <ElegirRestaurante />,
  noEncontrado: <PantallaRestauranteNoEncontrado />,
  sinRespuesta: <PantallaSinRespuesta />,
}
