/*
 * Configures ESLint for the app, the server library, the back end and the HTML templates, with
 * type-aware TypeScript rules as the base. One ordered list of folders is turned into import
 * zones, so the linter enforces the layering of `src/`. The exported entries apply from top to
 * bottom: where a file matches several of them, a later entry overrides the same rule of an
 * earlier one. The entry that turns off the deprecation rule therefore has to stay after the
 * strict preset that turns it on.
 */
import angular from 'angular-eslint';
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript';
import { importX } from 'eslint-plugin-import-x';
import { defineConfig, globalIgnores } from 'eslint/config';
import ts from 'typescript-eslint';

/** The folders of `src/` from top to bottom. Each folder imports only from the folders below it. */
const layers = [
  'app',
  'dashboard',
  'shift',
  'sell-pages',
  'quotations',
  'invoices',
  'payment',
  'receipts',
  'sign-in',
  'printing',
  'customers',
  'sale',
  'offline',
  'state',
  'registers',
  'notifications',
  'scanning',
  'products',
  'components',
  'core',
  'platform',
  'calc',
  'environments',
];

/**
 * Builds one zone for each folder except the topmost, which may import from all the others.
 * `slice(1)` shifts the positions by one, so `slice(0, position + 1)` returns exactly the folders
 * above the current one. For `shift`, `position` is 1, so imports from `app` and `dashboard` are
 * errors. A new folder in `src/` needs a place in `layers`: without one it gets no zone here, and
 * no other folder is stopped from importing it.
 */
const restrictedPaths = layers.slice(1).map((layer, position) => ({
  target: `./src/${layer}`,
  from: layers.slice(0, position + 1).map((above) => `./src/${above}`),
  message: `src/${layer}/ may only import from the folders below it. eslint.config.js lists their order.`,
}));

/** The app and the server library share only the calculations. */
const serverLibraryPaths = [
  { target: './src', from: './server-library', message: 'The app contains no code of the server library.' },
  {
    target: './server-library',
    from: './src',
    except: ['./calc'],
    message: 'The server library uses only src/calc/ of the app.',
  },
];

export default defineConfig(
  globalIgnores(['dist', 'coverage', '.angular', 'test-results', 'playwright-report']),
  {
    files: ['**/*.ts'],
    extends: [ts.configs.strictTypeChecked, ts.configs.stylisticTypeChecked],
    plugins: { 'import-x': importX },
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    settings: {
      'import-x/resolver-next': [
        createTypeScriptImportResolver({ project: 'tsconfig.*.json', noWarnOnMultipleProjects: true }),
      ],
    },
    rules: {
      'import-x/no-cycle': ['error', { ignoreExternal: true }],
      // Within a group, the order of the paths puts `../../` before `../`, so far folders come before near ones.
      'import-x/order': [
        'error',
        {
          groups: ['builtin', 'external', 'parent', 'sibling'],
          alphabetize: { order: 'asc' },
          'newlines-between': 'never',
        },
      ],
      '@typescript-eslint/no-confusing-void-expression': ['error', { ignoreArrowShorthand: true }],
      '@typescript-eslint/no-empty-function': 'off',
      '@typescript-eslint/no-extraneous-class': [
        'error',
        { allowStaticOnly: true, allowWithDecorator: true },
      ],
      '@typescript-eslint/no-unnecessary-type-parameters': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_$' }],
      '@typescript-eslint/only-throw-error': [
        'error',
        { allow: [{ from: 'package', package: '@angular/common', name: 'HttpErrorResponse' }] },
      ],
      '@typescript-eslint/prefer-nullish-coalescing': ['error', { ignorePrimitives: true }],
      '@typescript-eslint/restrict-template-expressions': [
        'error',
        { allowNumber: true, allowBoolean: true },
      ],
      '@typescript-eslint/unbound-method': ['error', { ignoreStatic: true }],
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@angular-eslint/component-class-suffix': 'off',
      '@angular-eslint/component-selector': [
        'error',
        { type: 'element', prefix: 'app', style: 'kebab-case' },
      ],
      '@angular-eslint/prefer-signals': 'error',
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          paths: [
            {
              name: '@ionic/angular',
              message:
                'Import each part from its own path, such as @ionic/angular/ion-button: the first load stays small.',
              allowTypeImports: true,
            },
          ],
        },
      ],
      '@angular-eslint/no-uncalled-signals': 'error',
      'no-restricted-syntax': [
        'error',
        {
          selector:
            'ClassDeclaration:has(> Decorator[expression.callee.name="Component"]) > ClassBody > PropertyDefinition[readonly=false]:not([accessibility="private"], [declare=true])',
          message:
            'A template only updates when a signal changes. Make this property a readonly signal, or private.',
        },
      ],
    },
  },
  {
    files: ['src/**/*.ts', 'server-library/**/*.ts'],
    ignores: ['**/*.spec.ts'],
    rules: {
      'import-x/no-restricted-paths': ['error', { zones: [...restrictedPaths, ...serverLibraryPaths] }],
    },
  },
  {
    files: ['src/**/*.ts', 'server-library/**/*.ts', 'back-end/**/*.ts'],
    // The pages in `src/app/dev/` exist only in local builds and show the tests' sample products.
    ignores: ['**/*.spec.ts', '**/*.testing.ts', 'src/app/dev/**'],
    rules: {
      'no-restricted-imports': [
        'error',
        {
          patterns: [
            { regex: '\\.testing$', message: 'Only tests and benchmarks import *.testing.ts files.' },
          ],
        },
      ],
    },
  },
  {
    // Tests also cover deprecated code. The types of the constants are derived from all values, also deprecated ones.
    files: ['src/**/*.spec.ts', '**/spare/*.ts', 'src/core/app-{constants,enums}.ts'],
    rules: { '@typescript-eslint/no-deprecated': 'off' },
  },
  {
    files: ['**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
  },
);
