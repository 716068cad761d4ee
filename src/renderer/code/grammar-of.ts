/*
 * Finds the grammar for a file by its name. The table is turned into a map from each name or
 * ending to its grammar, and parts of the name are looked up in it, from the most to the least
 * specific. A part that the map lacks may itself be what Shiki calls a language.
 */
import { bundledLanguages } from 'shiki/langs';

type Grammar = keyof typeof bundledLanguages;

/** The names and endings of each language's files, where they differ from what the language is called. */
const FILES = {
  ada: 'adb ads',
  'angular-html': 'component.html',
  'angular-ts': 'component.ts',
  apache: 'htaccess',
  apex: 'trigger',
  applescript: 'scpt',
  asm: 's',
  bibtex: 'bib',
  blade: 'blade.php',
  clojure: 'cljc cljs',
  cmake: 'CMakeLists.txt',
  cobol: 'cbl cob',
  cpp: 'cc cppm cxx hh hpp hxx',
  crystal: 'cr',
  diff: 'patch',
  dotenv: 'env',
  elixir: 'ex exs',
  'emacs-lisp': 'el',
  erlang: 'hrl',
  fsharp: 'fsi fsx',
  gherkin: 'feature',
  'git-commit': 'COMMIT_EDITMSG',
  'git-rebase': 'git-rebase-todo',
  glsl: 'frag vert',
  gnuplot: 'gp plt',
  groovy: 'gradle',
  haskell: 'lhs',
  haxe: 'hx',
  html: 'htm',
  ini: 'cfg',
  jinja: 'j2 jinja2',
  jsonnet: 'libsonnet',
  lisp: 'cl lsp',
  make: 'mk',
  nginx: 'conf',
  nim: 'nimble nims',
  'objective-c': 'm',
  'objective-cpp': 'h mm', // also knows C and C++
  ocaml: 'ml mli',
  pascal: 'pas',
  perl: 'pl pm',
  php: 'phtml',
  postcss: 'pcss',
  powershell: 'psd1 psm1',
  prolog: 'pro',
  puppet: 'pp',
  purescript: 'purs',
  python: 'BUCK BUILD Tiltfile WORKSPACE bazel bzl pyi pyw star',
  racket: 'rkt',
  razor: 'cshtml',
  ruby: 'Brewfile Dangerfile Gemfile Guardfile Podfile Rakefile Vagrantfile gemspec podspec rake ru',
  scala: 'sc',
  scheme: 'scm sld ss',
  smalltalk: 'st',
  solidity: 'sol',
  sparql: 'rq',
  stata: 'ado do',
  'system-verilog': 'sv svh',
  systemd: 'service socket timer',
  tex: 'cls ltx sty',
  turtle: 'ttl',
  vb: 'bas vbs',
  verilog: 'v vh',
  vhdl: 'vhd',
  wasm: 'wat',
  wolfram: 'nb',
  xml: 'plist svg',
  xsl: 'xslt',
} satisfies Partial<Record<Grammar, string>>;

/**
 * A map has no inherited keys, so "constructor" finds nothing here.
 */
const BY_FILE = new Map(
  Object.entries(FILES).flatMap(([grammar, files]) => files.split(' ').map((file) => [file, grammar as Grammar])),
);

/** Returns the grammar for a file's name. Code in markdown has its language as the ending, as in "code.python". */
export function grammarOf(filename: string): Grammar | null {
  // Without a slash the index is -1, and the slice begins at 0.
  const name = filename.slice(filename.lastIndexOf('/') + 1);
  const parts = name.toLowerCase().split('.');
  const ending = parts.at(-1) ?? '';
  const tag = ending.replace(/-.*/, ''); // "shell-script" is "shell"
  // "seat.component.html" must meet "component.html" before "html", and "code.objective-c" its
  // full ending before "objective". The whole name keeps its capitals, as "Gemfile" has them in
  // the table.
  for (const key of [name, parts.slice(-2).join('.'), ending, tag]) {
    const grammar = BY_FILE.get(key) ?? key;
    if (isBundled(grammar)) return grammar;
  }
  return null;
}

/**
 * The `in` operator would also accept "toString" and other inherited names.
 */
const isBundled = (name: string): name is Grammar => Object.hasOwn(bundledLanguages, name);
