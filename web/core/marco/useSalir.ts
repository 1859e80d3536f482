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
      if (!(await puedeDejarse(user ? await contarSinSubir(user.id) : 0))) return
      setSaliendo(true)
      await signOut()
      navegar('/pos')
    },
  }
}

/** Asks once about all that stays behind. Without network nobody can sign in, and the till would sell nothing. */
async function puedeDejarse(sinSubir: number): Promise<boolean> {
  const sinInternet = !leerConexion().enLinea
  if (sinSubir === 0 && !sinInternet) return true
  const textos = [
    sinSubir > 0 &&
      `${sinSubir === 1 ? 'Queda 1 operación guardada' : `Quedan ${sinSubir} operaciones guardadas`} solo en este equipo. Se suben cuando vuelvas a entrar aquí con tu cuenta.`,
    sinInternet && 'Nadie podrá entrar en este equipo, tampoco tú, hasta que vuelva el internet.',
  ]
  return confirmar({
    titulo: sinInternet ? '¿Salir sin internet?' : '¿Salir con algo sin subir?',
    texto: textos.filter(Boolean).join(' '),
    accion: 'Salir de todos modos',
    regreso: 'Quedarme',
    destructiva: true,
  })
}
