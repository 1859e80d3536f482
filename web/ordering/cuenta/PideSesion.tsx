import type { ReactNode } from 'react'
import { Link, useLocation } from 'react-router'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'

/** Stands in place of a customer's own page while nobody has signed in. */
export function PideSesion({ children }: { readonly children?: ReactNode }) {
  const { pathname } = useLocation()
  return (
    <Contenedor angosto className="sitio py-20 text-center">
      <h1 className="sitio-h sitio-h-seccion mb-8">Inicia sesión</h1>
      <div className="mx-auto grid max-w-xs gap-3">
        <Link to="/entrar" state={{ desde: pathname }} className="sitio-btn sitio-btn-primario">
          Iniciar sesión
        </Link>
        {children}
      </div>
    </Contenedor>
  )
}
