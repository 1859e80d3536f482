/*
 * Lets a member ask the backend for a short-lived code and shows it with a countdown. While there
 * is no code, the section offers a button or, if the balance cannot be used yet, tells the minimum
 * needed. A fetched code is kept with the moment it expires, and the countdown calls back at zero
 * so that the parent drops it and the button returns.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { comoEnMexico } from '@/core/empresa/empresaActual.ts'
import type { ClubTarjetaProps } from '@/ordering/club/ClubTarjeta.tsx'
import { enPesos } from '@/ordering/club/enPesos.ts'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface Codigo {
  readonly codigo: string
  /**
   * Milliseconds since the epoch, by this device's clock.
   */
  readonly venceEn: number
}

const VIGENCIA_MIN = 10
const MINIMO_POR_OMISION = 50

/** The code by which a member lets the till take his balance. */
export function CodigoDeCaja({ club, sinCelular }: Pick<ClubTarjetaProps, 'club' | 'sinCelular'>) {
  const [codigo, setCodigo] = useState<Codigo | null>(null)

  const [ocupado, generar] = useTarea(async () => {
    try {
      const nuevo = await llamarApiCliente<{ codigo: string; vence_en_min: number }>('club_codigo', {
        method: 'POST',
      })
      // An answer without a term counts as ten minutes, first shown as 10:00.
      const minutos = nuevo.vence_en_min ?? VIGENCIA_MIN
      // Counted from the same clock that the countdown reads, so a device whose clock is wrong
      // still shows the right time left.
      setCodigo({ codigo: nuevo.codigo ?? '', venceEn: Date.now() + minutos * 60_000 })
    } catch (causa) {
      avisar.error(mensajeDeError(causa, 'No se pudo generar el código'))
    }
  })

  return (
    <section className="sitio-tarjeta grid gap-4 p-5 sm:p-6">
      <h2 className="sitio-h text-xl">Usar mi saldo en sucursal</h2>
      {codigo ? (
        <CodigoVigente key={codigo.venceEn} {...codigo} onVencido={() => setCodigo(null)} />
      ) : club.puede_usar ? (
        <>
          <p className="sitio-texto text-pretty">
            {sinCelular ? `Da en caja tu tarjeta ${club.codigo}` : 'Da tu celular en caja'} y pide usar tu
            saldo; aquí te damos el código para autorizarlo. En línea lo eliges al pagar.
          </p>
          <Button size="lg" ocupado={ocupado} onClick={generar}>
            Generar código
          </Button>
        </>
      ) : (
        <p className="sitio-texto text-pretty">
          Podrás usarlo cuando tengas {enPesos(club.minimo_uso ?? comoEnMexico(MINIMO_POR_OMISION))} o más. En
          línea se aplica al pagar.
        </p>
      )}
    </section>
  )
}

function CodigoVigente({ codigo, venceEn, onVencido }: Codigo & { readonly onVencido: () => void }) {
  const ahora = useAhora(1_000, Date.now)
  // Rounded to the nearest second and never below 0: 125_000 ms left read 2:05, and 400 ms already
  // count as expired.
  const segundos = Math.max(0, Math.round((venceEn - ahora) / 1_000))
  const vencido = segundos === 0
  // The parent passes a new arrow on each render. As an effect event it is called in its latest
  // form without being a dependency, so the effect runs only when the expiry changes.
  const alVencer = useEffectEvent(onVencido)
  useEffect(() => {
    if (vencido) alVencer()
  }, [vencido])
  return (
    <div className="grid justify-items-center gap-1 text-center">
      <p>Dile este código al cajero:</p>
      <p className="text-5xl font-bold tracking-[0.2em] tabular-nums">{codigo}</p>
      <p className="text-muted-foreground tabular-nums">
        Vence en {Math.floor(segundos / 60)}:{String(segundos % 60).padStart(2, '0')}
      </p>
    </div>
  )
}
