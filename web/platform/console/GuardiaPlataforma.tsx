/*
 * Chooses what stands at the console's entrance: the login, a waiting page, a refusal or the
 * console itself. The session is settled first, and the access of its user is asked by his id
 * after that.
 */
import { CloudOff, ShieldX } from 'lucide-react'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { LoginPlataforma } from '@/platform/console/LoginPlataforma.tsx'
import { MarcoPlataforma } from '@/platform/console/MarcoPlataforma.tsx'
import { useAccesoPlataforma } from '@/platform/console/useAccesoPlataforma.ts'
import { Button } from '@/ui/Button.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

/** Lets only the platform's own people see the console. What they may do there the backend decides, call by call. */
export function GuardiaPlataforma() {
  const { user, loading } = useAuth()
  const { acceso, sinRespuesta } = useAccesoPlataforma(user?.id)
  // Must come before the check for a user: while the session is loading he may be missing, and the
  // login would flash up for someone already signed in.
  if (loading) return <PaginaCargando />
  if (!user) return <LoginPlataforma />
  // Undefined means not yet known, which is not a refusal. It has to be handled before the last
  // line, where it would count as no access.
  if (acceso === undefined) return sinRespuesta ? <SinRespuesta /> : <PaginaCargando />
  return acceso ? <MarcoPlataforma /> : <SinAcceso />
}

function SinRespuesta() {
  return (
    <main role="alert" className="grid min-h-dvh place-content-center p-6">
      <EstadoVacio
        icono={CloudOff}
        titulo="No pudimos comprobar tu acceso"
        texto="Revisa tu conexión. Se sigue intentando…"
      />
    </main>
  )
}

/**
 * Names the signed-in address, so that whoever used the wrong account sees it and can sign out
 * here.
 */
function SinAcceso() {
  const { user, signOut } = useAuth()
  return (
    <main className="grid min-h-dvh place-content-center justify-items-center gap-4 p-6 text-center">
      <span className="grid size-14 place-items-center rounded-2xl bg-muted text-muted-foreground">
        <ShieldX className="size-7" strokeWidth={1.75} aria-hidden />
      </span>
      <h1 className="text-2xl font-semibold">Sin acceso</h1>
      <p className="max-w-sm text-pretty wrap-anywhere text-muted-foreground">
        Esta consola es solo para el equipo de Tavrix ({user?.email}).
      </p>
      <Button variant="outline" onClick={signOut}>
        Cerrar sesión
      </Button>
    </main>
  )
}
