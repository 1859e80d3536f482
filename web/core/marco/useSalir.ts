import { useState } from 'react'
import { useNavigate } from 'react-router'
import { leerConexion } from '@/core/conexion/conexion.ts'
import { contarSinSubir } from '@/core/local/sinSubir.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { confirmar } from '@/ui/confirmar.tsx'
import { puedePerderse } from '@/ui/usePreguntarAlSalir.ts'

interface Salida {
  readonly saliendo: boolean
  readonly salir: () => Promise<void>
}

/** Signs out. Whoever would lose something, or leave something behind that nobody else can send, is asked first. */
export function useSalir(): Salida {
  const { user, signOut } = useAuth()
  const navegar = useNavigate()
  const [saliendo, setSaliendo] = useState(false)
  return {
    saliendo,
    async salir() {
      if (!(await puedePerderse())) return
      if (user && !(await dejarSinSubir(await contarSinSubir(user.id)))) return
      if (!leerConexion().enLinea && !(await quedarseFuera())) return
      setSaliendo(true)
      await signOut()
      navegar('/pos')
    },
  }
}

/** Without network nobody can sign in, and the till would sell nothing. */
function quedarseFuera(): Promise<boolean> {
  return confirmar({
    titulo: '¿Salir sin internet?',
    texto: 'Nadie podrá entrar en este equipo, tampoco tú, hasta que vuelva el internet.',
    accion: 'Salir de todos modos',
    regreso: 'Quedarme',
    destructiva: true,
  })
}

async function dejarSinSubir(cuantas: number): Promise<boolean> {
  if (cuantas === 0) return true
  return confirmar({
    titulo: '¿Salir con algo sin subir?',
    texto: `${cuantas === 1 ? 'Queda 1 operación guardada' : `Quedan ${cuantas} operaciones guardadas`} solo en este equipo. Se suben cuando vuelvas a entrar aquí con tu cuenta.`,
    accion: 'Salir de todos modos',
    regreso: 'Quedarme',
    destructiva: true,
  })
}
