/*
 * Tests the script that turns one set of schema definitions into another, without a database. Each
 * case edits the text of `base`, reads both texts into objects and looks for the expected pieces
 * in the script between them. That script is then followed from the old objects, after which
 * nothing may differ.
 */
import { expect, test } from 'vitest'
import { diferencia } from './diferencia.ts'
import { seguir, sinObjetos } from './objetos.ts'

/**
 * `seguir` gives back what it cannot place, so a sample it misreads fails here already.
 */
const con = (guion: string) => {
  const objetos = sinObjetos()
  expect(seguir(objetos, guion)).toEqual([])
  return objetos
}

/**
 * The semicolons in the comment and in 'x;y' must not end a statement.
 */
const base = `
  -- Says who asks; 'it' is asked often.
  create function privado.rol() returns text language plpgsql as $$ begin return 'x;y'; end $$;
  create function public.cobrar(p uuid) returns void language sql as $$ select privado.rol() $$;
  grant execute on function public.cobrar, privado.rol to authenticated;
  create policy lee on public.orders for select using ((select privado.rol()) = 'a');
  grant select, update (a, b) on public.orders to authenticated;
  create trigger tocar before update of a on public.orders for each row execute function privado.tocar();`

test.each([
  [
    'another layout or comment is no change',
    [
      ['-- Says who asks', '-- Tells'],
      ['for select using', 'for select\n using'],
    ],
    [],
  ],
  [
    'a body is replaced with its comment',
    [['x;y', 'z']],
    ["-- Says who asks; 'it' is asked often.\n  create or replace function privado.rol()"],
  ],
  [
    'what a function is asked takes along what stands on it',
    [['privado.rol() returns text', 'privado.rol(a int default 1) returns text']],
    [
      'drop policy lee on public.orders;',
      'drop function privado.rol;',
      'create or replace function privado.rol(a',
      'create policy lee',
      'grant execute on function privado.rol to authenticated;',
    ],
  ],
  [
    'rights are taken back and given anew',
    [['(a, b)', '(a)']],
    ['revoke update (b) on public.orders from authenticated;\ngrant select, update (a) on public.orders'],
  ],
  ['what is gone is dropped', [[/create trigger.*/, '']], ['drop trigger tocar on public.orders;']],
] as [string, [string | RegExp, string][], string[]][])('%s', (_, cambios, esperadas) => {
  const despues = cambios.reduce((texto, [de, a]) => texto.replace(de, a), base)
  const guion = diferencia(con(base), con(despues))
  let desde = 0
  for (const esperada of esperadas) {
    // Searching on from the last match tests the order too: `drop policy` has to come before `drop
    // function`. A missing piece gives -1, which is below every `desde`.
    const donde = guion.indexOf(esperada, desde)
    expect(donde, `${esperada}\n--- in ---\n${guion}`).toBeGreaterThanOrEqual(desde)
    desde = donde + esperada.length
  }
  // Without expected pieces the loop checks nothing, and any script would pass.
  if (esperadas.length === 0) expect(guion).toBe('')
  // What was written leads where it should.
  const hecho = con(base)
  seguir(hecho, guion)
  expect(diferencia(hecho, con(despues))).toBe('')
})
