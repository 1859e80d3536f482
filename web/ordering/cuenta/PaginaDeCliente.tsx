import type { ReactNode } from 'react'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { PideSesion } from '@/ordering/cuenta/PideSesion.tsx'
import { useCustomer } from '@/site/cliente/useCustomer.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { Button } from '@/ui/Button.tsx'

interface PaginaDeClienteProps {
  readonly titulo: string
  readonly accion?: ReactNode
  /** What else is offered to somebody who has not signed in. */
  readonly sinSesion?: ReactNode
  /** There is something for those who have not signed in, too. */
  readonly paraTodos?: boolean
  readonly children: ReactNode
}

/** A page for those who have signed in. */
export function PaginaDeCliente({ titulo, accion, sinSesion, paraTodos, children }: PaginaDeClienteProps) {
  useTitulo(titulo)
  const { user, loading, role, signOut } = useAuth()
  const { isCustomer } = useCustomer()
  const delPersonal = user !== null && role !== null && !isCustomer && !paraTodos
  if (!user && !loading && !paraTodos) return <PideSesion>{sinSesion}</PideSesion>
  return (
    // As high as the screen, or nearly: the frame puts short pages in the middle, and this one grows as it loads.
    <Contenedor angosto className="sitio grid min-h-[75dvh] grid-cols-1 content-start gap-5 py-8 sm:py-12">
      <header className="flex flex-wrap items-center justify-between gap-3">
        <h1 className="sitio-h sitio-h-seccion">{titulo}</h1>
        {!delPersonal && accion}
      </header>
      {delPersonal ? (
        <>
          <p>Entraste con tu cuenta de personal. Para esto, entra con tu cuenta de cliente.</p>
          <Button onClick={signOut}>Cerrar sesión</Button>
        </>
      ) : (
        children
      )}
    </Contenedor>
  )
}
