/*
 * Tells that a till account shares the phone of a site account, and lets administrators join the
 * two. Joining asks for confirmation, makes one RPC and reports to the parent. Other roles get a
 * text instead of the button, saying who can do it.
 */
import { useState } from 'react'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import type { EnCaja } from '@/ordering/club/EstadoClub.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

interface ReunirCuentasProps {
  /** An account of the site. */
  readonly cliente: string
  /**
   * Serves for the texts only: name, balance and whether the customer can prove the number
   * himself. The RPC is not given any of it.
   */
  readonly enCaja: EnCaja
  readonly onReunidas: () => void
}

/**
 * Somebody buys at the till with the number that an account has. Whether it is the same person only somebody who knows him
 * can say: anybody may type any number when signing up.
 */
export function ReunirCuentas({ cliente, enCaja, onReunidas }: ReunirCuentasProps) {
  const { role } = useAuth()
  const [ocupado, setOcupado] = useState(false)
  const administra = role === 'admin' || role === 'co_admin'
  // Starts with its own comma because it is set directly after the name. A balance of zero or less
  // adds nothing.
  const conSaldo = enCaja.saldo > 0 ? `, con ${formatearImporte(enCaja.saldo)} de saldo` : ''

  async function reunir(): Promise<void> {
    const seguro = await confirmar({
      titulo: '¿Es la misma persona?',
      texto: `La cuenta del sitio recibe lo que ${enCaja.nombre} tiene en caja: sus compras, direcciones y saldo. Hazlo solo si conoces al cliente: no se puede deshacer.`,
      accion: 'Sí, reunir',
    })
    // The question comes before the busy flag is set, so declining leaves nothing to undo.
    if (!seguro) return
    setOcupado(true)
    const { error } = await rpcSeguro('cliente_reunir', { p_customer: cliente })
    setOcupado(false)
    if (error) return avisar.error(mensajeDeError(error))
    avisar.exito('Cuentas reunidas')
    // Reached only after success. The notice does not hide itself; it goes once the parent stops
    // passing enCaja.
    onReunidas()
  }

  return (
    <div className="grid gap-2 rounded-lg bg-muted p-3 text-sm">
      <p className="text-pretty">
        Con este celular también compra en caja <strong>{enCaja.nombre}</strong>
        {conSaldo}.{' '}
        {!administra &&
          `Si es la misma persona, ${enCaja.puede_verificar ? 'lo demuestra en el sitio: Mi cuenta → Verifica tu teléfono. O ' : ''}un administrador las reúne en Clientes.`}
      </p>
      {administra && (
        <Button variant="outline" ocupado={ocupado} onClick={() => void reunir()}>
          Es la misma persona: reunir
        </Button>
      )}
    </div>
  )
}
