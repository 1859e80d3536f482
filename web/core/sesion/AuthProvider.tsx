import { useQueryClient } from '@tanstack/react-query'
import { type ReactNode, useEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { ControlSesion } from '@/core/sesion/ControlSesion.ts'
import { resumirSesion } from '@/core/sesion/EstadoSesion.ts'
import { ContextoSesion } from '@/core/sesion/useAuth.ts'

export function AuthProvider({ children }: { readonly children: ReactNode }) {
  const datos = useQueryClient()
  const [control] = useState(() => new ControlSesion(() => datos.clear()))
  useEffect(() => control.iniciar(), [control])

  const estado = useSyncExternalStore(control.suscribir, control.leer)
  const valor = useMemo(
    () => ({ ...resumirSesion(estado), signIn: control.signIn, signOut: control.signOut }),
    [estado, control],
  )

  // Somebody whose role is taken away must leave the open screen, not the next one.
  const userId = valor.user?.id
  useRealtimeSubscription(['user_roles'], control.confirmar, `user-role-${userId}`, {
    filtro: `user_id=eq.${userId}`,
    activo: userId !== undefined,
  })

  return <ContextoSesion value={valor}>{children}</ContextoSesion>
}
