/*
 * Controls for the sums on the ticket: how the tax is shown, the size of the total and the tips to
 * suggest. The tax name, the tip percentages and the rate in the explanation come from the company
 * and the example data, so the wording follows the restaurant's country and settings.
 */
import type { ControlesDeSeccion } from '@/admin/marca/ticket/ControlesDeSeccion.ts'
import { alternarPropina } from '@/admin/marca/ticket/cambiosDeDiseno.ts'
import { InterruptorConDetalle } from '@/admin/marca/ticket/InterruptorConDetalle.tsx'
import { nombreImpuesto, paisEmpresa } from '@/core/empresa/empresaActual.ts'
import { enPorciento } from '@/printing/ticket/textoTicket.ts'
import { Segmentos } from '@/ui/Segmentos.tsx'

export function ControlesTotales({ valor, cambiar, ejemplo }: ControlesDeSeccion<'totales'>) {
  // Asked once per render and used in the label, the options and the explanation, so they all name
  // the tax alike.
  const impuesto = nombreImpuesto()
  // What the owner has chosen before stays his.
  const propinas = [...new Set([...paisEmpresa().propinas, ...valor.propinaSugerida])]
  // Built inside the component because one label contains the tax name; with “IVA” it reads “IVA
  // incluido” in quotes.
  const opciones = [
    { valor: 'ninguno', etiqueta: 'No mostrar' },
    { valor: 'incluido', etiqueta: `“${impuesto} incluido”` },
    { valor: 'desglosado', etiqueta: 'Desglosado' },
  ] as const
  // The country's percentages come first and the Set drops repeats: 10, 15 with 15, 12 chosen
  // gives 10, 15, 12. The buttons rely on this, as the percentage is their key. With no
  // percentages the whole group is left out. A click sends the complete new list, since cambiar
  // replaces propinaSugerida and does not merge into it.
  return (
    <>
      <div className="grid gap-1.5">
        <p aria-hidden className="text-sm font-medium">
          {impuesto}
        </p>
        <Segmentos
          aria-label={impuesto}
          valor={valor.iva}
          opciones={opciones}
          onCambio={(iva) => cambiar({ iva })}
          // In three equal parts a phone cuts the longest short.
          className="*:flex-auto"
        />
        {valor.iva === 'desglosado' && (
          <p className="text-sm text-pretty text-muted-foreground">
            Calculado con el {enPorciento(ejemplo.tasaIva)} % de {impuesto} de tu restaurante (Marca →
            impuesto). La propina no lleva {impuesto}.
          </p>
        )}
      </div>
      <InterruptorConDetalle
        etiqueta="TOTAL en letra grande"
        valor={valor.totalGrande}
        onCambio={(totalGrande) => cambiar({ totalGrande })}
      />
      {propinas.length > 0 && (
        <fieldset className="grid min-w-0 gap-1.5">
          <legend className="mb-1.5 text-sm font-medium">Propina sugerida</legend>
          <div className="grid auto-cols-fr grid-flow-col gap-2">
            {propinas.map((propina) => (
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
      )}
    </>
  )
}
