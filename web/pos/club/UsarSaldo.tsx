import { useState } from 'react'
import { conForma } from '@/core/backend/conForma.ts'
import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearImporte, formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { Button } from '@/ui/Button.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { escribirImporte, esImporte, leerImporte } from '@/ui/importe.ts'

interface UsarSaldoProps {
  readonly customerId: string
  readonly maximo: number
  readonly conCuenta: boolean
  readonly onAutorizado: (monto: number, autorizacion: string) => void
  readonly onCancelar: () => void
}

/** Balance is the customer's money: it is used only with the code that the customer holds. */
export function UsarSaldo({ customerId, maximo, conCuenta, onAutorizado, onCancelar }: UsarSaldoProps) {
  const [texto, setTexto] = useState(escribirImporte(maximo.toFixed(2)))
  const [codigo, setCodigo] = useState('')
  const [enviadoA, setEnviadoA] = useState<string | null>(null)
  const [error, setError] = useState('')
  const [ocupado, setOcupado] = useState<'aplicar' | 'enviar' | null>(null)

  async function aplicar(): Promise<void> {
    const monto = leerImporte(texto)
    if (!(esImporte(texto) && monto > 0 && monto <= maximo)) {
      setError(`El monto debe ser entre ${formatearMoneda(1, 'corto')} y ${formatearImporte(maximo)}`)
      return
    }
    if (codigo.length !== 6) {
      setError('El código es de 6 dígitos')
      return
    }
    setOcupado('aplicar')
    const { data, error: fallo } = await rpcSeguro('club_autorizar', {
      p_customer: customerId,
      p_monto: monto,
      p_codigo: codigo,
    })
    setOcupado(null)
    if (fallo) {
      setError(mensajeDeError(fallo))
      return
    }
    const autorizado = conForma<{ readonly monto: number; readonly autorizacion: string }>(data)
    onAutorizado(Number(autorizado.monto), autorizado.autorizacion)
  }

  async function enviarCodigo(): Promise<void> {
    setOcupado('enviar')
    const { datos, fallo } = await invocarFuncion<{ readonly termina_en?: string }>('club', {
      accion: 'enviar_codigo',
      customer_id: customerId,
    })
    setOcupado(null)
    setError(fallo ? (fallo.mensaje ?? 'No se pudo enviar el código') : '')
    if (datos) setEnviadoA(datos.termina_en ?? '')
  }

  return (
    <div className="grid gap-3">
      <div className="grid grid-cols-2 gap-2">
        <EntradaDinero aria-label="Monto" placeholder="Monto" valor={texto} onCambio={setTexto} />
        <Entrada
          aria-label="Código 6 dígitos"
          inputMode="numeric"
          autoComplete="off"
          placeholder="Código 6 dígitos"
          value={codigo}
          onChange={(evento) => setCodigo(evento.target.value.replace(/\D/g, '').slice(0, 6))}
          className="tabular-nums"
        />
      </div>
      <p className="text-muted-foreground">
        {conCuenta ? (
          <>
            El cliente ve su código en{' '}
            <strong>el sitio del restaurante → Mi cuenta → Usar mi saldo en sucursal</strong>, o mándaselo por
            SMS.
          </>
        ) : (
          'Este saldo es de sus compras en caja y el sitio no muestra su código: mándaselo por SMS.'
        )}
      </p>
      {enviadoA !== null && <p>Código enviado al celular que termina en {enviadoA}.</p>}
      {error && (
        <p role="alert" className="text-destructive">
          {error}
        </p>
      )}
      <div className="flex flex-wrap justify-end gap-2">
        <Button variant="ghost" onClick={onCancelar}>
          Cancelar
        </Button>
        <Button variant="outline" ocupado={ocupado === 'enviar'} onClick={enviarCodigo}>
          {enviadoA === null ? 'Enviar por SMS' : 'Reenviar SMS'}
        </Button>
        <Button ocupado={ocupado === 'aplicar'} onClick={aplicar}>
          Aplicar
        </Button>
      </div>
    </div>
  )
}
