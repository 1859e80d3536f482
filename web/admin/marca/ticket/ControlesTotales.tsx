import type { ControlesDeSeccion } from '@/admin/marca/ticket/ControlesDeSeccion.ts'
import { alternarPropina } from '@/admin/marca/ticket/cambiosDeDiseno.ts'
import { InterruptorConDetalle } from '@/admin/marca/ticket/InterruptorConDetalle.tsx'
import { redondear } from '@/printing/ticket/textoTicket.ts'
import { Segmentos } from '@/ui/Segmentos.tsx'

const IVA = [
  { valor: 'ninguno', etiqueta: 'No mostrar' },
  { valor: 'incluido', etiqueta: '“IVA incluido”' },
  { valor: 'desglosado', etiqueta: 'Desglosado' },
] as const
const PROPINAS = [10, 15, 20]

export function ControlesTotales({ valor, cambiar, ejemplo }: ControlesDeSeccion<'totales'>) {
  return (
    <>
      <div className="grid gap-1.5">
        <p aria-hidden className="text-sm font-medium">
          IVA
        </p>
        <Segmentos
          aria-label="IVA"
          valor={valor.iva}
          opciones={IVA}
          onCambio={(iva) => cambiar({ iva })}
          // In three equal parts a phone cuts the longest short.
          className="*:flex-auto"
        />
        {valor.iva === 'desglosado' && (
          <p className="text-sm text-pretty text-muted-foreground">
            Calculado con el {redondear(ejemplo.tasaIva * 100)} % de IVA de tu restaurante (Marca → impuesto).
            La propina no lleva IVA.
          </p>
        )}
      </div>
      <InterruptorConDetalle
        etiqueta="TOTAL en letra grande"
        valor={valor.totalGrande}
        onCambio={(totalGrande) => cambiar({ totalGrande })}
      />
      <fieldset className="grid min-w-0 gap-1.5">
        <legend className="mb-1.5 text-sm font-medium">Propina sugerida</legend>
        <div className="grid grid-cols-3 gap-2">
          {PROPINAS.map((propina) => (
            <button
              key={propina}
              type="button"
              aria-pressed={valor.propinaSugerida.includes(propina)}
              onClick={() => cambiar({ propinaSugerida: alternarPropina(valor.propinaSugerida, propina) })}
              className="h-11 rounded-lg border bg-card text-sm font-medium text-muted-foreground select-none hover:bg-accent aria-pressed:border-transparent aria-pressed:bg-primary aria-pressed:text-primary-foreground aria-pressed:inset-ring aria-pressed:inset-ring-orilla"
            >
              {propina} %
            </button>
          ))}
        </div>
        <p className="text-sm text-muted-foreground">Sale cuando la cuenta aún no lleva propina.</p>
      </fieldset>
    </>
  )
}
