import { useEffect } from 'react'
import { useLocation } from 'react-router'
import { AvisoSinConexion } from '@/app/trabajador/AvisoSinConexion.tsx'
import { activarModoSinInternet } from '@/app/trabajador/registro.ts'

/** The staff's screens work without network; the public site does not. */
export function ServiceWorkerPos() {
  const enPos = /^\/pos(\/|$)/.test(useLocation().pathname)
  useEffect(() => {
    if (enPos) activarModoSinInternet()
  }, [enPos])
  return enPos ? <AvisoSinConexion /> : null
}
